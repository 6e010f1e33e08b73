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
  paintings: ReadonlyMap<string, Painting>;
}

export function bitmapOf({ width, height, paint }: Painting) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (context) paint(context);
  return canvas.transferToImageBitmap();
}
