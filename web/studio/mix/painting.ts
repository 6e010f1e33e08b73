import { type MovingPicture, pictureAt } from "./moving-picture.ts";
import type { Picture } from "./scene-painter.ts";
import type { SceneItem } from "./scene.ts";

/** A picture that the page paints, because a worker lacks its fonts. */
export interface Painting {
  /** Says all that is on it: the same name is the same picture. */
  name: string;
  width: number;
  height: number;
  paint: (context: OffscreenCanvasRenderingContext2D) => void;
}

/** Items of a scene, with what has to be painted for them by the names that stand in them. */
export interface PaintedItems {
  items: readonly SceneItem[];
  paintings: ReadonlyMap<string, Painting | MovingPicture>;
  /** Some have to be asked for again with each picture. */
  isSampled?: boolean;
}

/** As it looks after so many milliseconds. */
export function pictureOfPainting(painting: ImageBitmap | MovingPicture, elapsed: number): Picture {
  const { width, height } = painting;
  return { image: "root" in painting ? pictureAt(painting, elapsed) : painting, width, height };
}

/** Layers are shared, and go when nobody has them any more. */
export function closePainting(painting?: ImageBitmap | MovingPicture) {
  if (painting instanceof ImageBitmap) painting.close();
}

export function bitmapOf({ width, height, paint }: Painting) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (context) paint(context);
  return canvas.transferToImageBitmap();
}
