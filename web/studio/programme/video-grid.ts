/*
 * Lays out videos in as many columns as the rounded-up square root of their number, so five of
 * them make a row of three and a row of two.
 */
import type { VideoAspectRatio } from "../../../protocol/brand-record.ts";
import type { Box } from "../../core/boxes.ts";
import { shapeOf, studioFrame } from "./studio-frame.ts";

const gap = 16;

/** A video's place in a grid of centred rows. */
export function getVideoPosition(index: number, count: number, ratio: VideoAspectRatio): Box {
  const { width: across, height: down } = studioFrame;
  const columns = Math.ceil(Math.sqrt(count));
  // Leaves one gap per column, so a full grid has half a gap free above and below.
  const height = count === 1 ? down : (down - gap * columns) / columns;
  const width = height * shapeOf(ratio);
  const [row, column] = [Math.floor(index / columns), index % columns];
  const rows = Math.ceil(count / columns);
  // The last row can be shorter and is centred by its own number: with five videos, two.
  const inRow = Math.min(columns, count - row * columns);
  const middleOf = (room: number, size: number, many: number) => room / 2 - (many * size + gap * (many - 1)) / 2;
  return {
    x: middleOf(across, width, inRow) + column * (width + gap),
    y: middleOf(down, height, rows) + row * (height + gap),
    width,
    height,
  };
}
