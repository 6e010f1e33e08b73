import { type MovingPicture, pictureAt } from "./moving-picture.ts";
import type { Picture } from "./scene-painter.ts";
import type { SceneItem } from "./scene.ts";

/** A picture that the page paints, because a worker lacks its fonts. */
export interface Painting {
  /** Names all that is on it, so that the same name is the same picture. */
  name: string;
  width: number;
  height: number;
  paint: (context: OffscreenCanvasRenderingContext2D) => void;
}

/** Paints an image stretched to this size. No other one may have its name. */
export function paintingOfImage(name: string, image: HTMLImageElement, across: number, down: number): Painting {
  const [width, height] = [Math.max(1, Math.round(across)), Math.max(1, Math.round(down))];
  return {
    name: `${name} ${String(width)}x${String(height)}`,
    width,
    height,
    paint(context) {
      context.imageSmoothingQuality = "high";
      context.drawImage(image, 0, 0, width, height);
    },
  };
}

/** Items of a scene, with pictures for them by their names. */
export interface PaintedItems {
  items: readonly SceneItem[];
  paintings: ReadonlyMap<string, Painting | MovingPicture>;
  /** Whether some have to be asked for again with each picture. */
  isSampled?: boolean;
}

/** The picture after so many milliseconds. */
export function pictureOfPainting(painting: ImageBitmap | MovingPicture, elapsed: number): Picture {
  const { width, height } = painting;
  return { image: "root" in painting ? pictureAt(painting, elapsed) : painting, width, height };
}

/** Releases a picture. Shared layers go when nobody has them any more. */
export function closePainting(painting?: ImageBitmap | MovingPicture) {
  if (painting instanceof ImageBitmap) painting.close();
}

export function bitmapOf({ width, height, paint }: Painting) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (context) paint(context);
  return canvas.transferToImageBitmap();
}
