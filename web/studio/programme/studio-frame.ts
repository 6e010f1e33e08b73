import type { VideoAspectRatio } from "../../../protocol/brand-record.ts";
import type { Box } from "../../core/boxes.ts";
import type { PaintedItems } from "../mix/painting.ts";
import type { SceneItem } from "../mix/scene.ts";

/** The stage's size in dots, however large it is on the screen or in the stream. All boxes use these. */
export const studioFrame = { width: 1280, height: 720 };
export const wholeStage: Box = { x: 0, y: 0, ...studioFrame };

/** The ratio as a number: width divided by height. */
export function shapeOf(ratio: VideoAspectRatio) {
  const [width = 1, height = 1] = ratio.split("/").map(Number);
  return width / height;
}

/** What can be done to something while it is being arranged on the stage. */
export interface Placing {
  /** For screen readers. */
  name: string;
  box: Box;
  move: (box: Box) => void;
  /** Its width divided by its height, if it keeps that. */
  shape?: number;
  isFixed?: boolean;
}
export interface StageItem extends SceneItem {
  placing?: Placing;
}

/** What one part of the studio shows on the stage, lowest first. `scale`: pixels of the picture for one dot. */
export interface StageLayer extends PaintedItems {
  items: readonly StageItem[];
}

/** A box in whole pixels, which has sharp edges and takes less time to paint. */
export const boxInScene = ({ x, y, width, height }: Box, scale: number) => ({
  x: Math.round(x * scale),
  y: Math.round(y * scale),
  w: Math.round(width * scale),
  h: Math.round(height * scale),
});

/** An id that is higher than all others. */
export const nextId = (list: readonly { id: number }[]) => 1 + Math.max(0, ...list.map(({ id }) => id));
