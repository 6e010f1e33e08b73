import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { Point } from "../../core/boxes.ts";

interface Shape {
  /** The size of a cell, and the space that is set aside, for choosing the number of columns. */
  cell: Point;
  aside: Point;
  /** The distance to the next column and row. */
  pitch: Point;
  /** The corners of a cell's field, clockwise. Fields touch; tiles and outlines are inside them. */
  field: readonly Point[];
}

const box = (width: number, height: number) => [
  { x: 0, y: 0 },
  { x: width, y: 0 },
  { x: width, y: height },
  { x: 0, y: height },
];

export const shapes: Record<GroupLayout, Shape> = {
  [GroupLayout.Square]: {
    cell: { x: 300, y: 300 },
    aside: { x: 0, y: 0 },
    pitch: { x: 300, y: 300 },
    field: box(300, 300),
  },
  [GroupLayout.Rectangle]: {
    cell: { x: 310, y: 178.75 },
    aside: { x: 0, y: 0 },
    pitch: { x: 320, y: 188.75 },
    field: box(320, 188.75),
  },
  [GroupLayout.Hexagon]: {
    cell: { x: 225, y: 270 },
    aside: { x: 75, y: 135 },
    pitch: { x: 225, y: 270 },
    field: [
      { x: 75, y: 0 },
      { x: 225, y: 0 },
      { x: 300, y: 135 },
      { x: 225, y: 270 },
      { x: 75, y: 270 },
      { x: 0, y: 135 },
    ],
  },
};

/**
 * The number of columns that shows `count` cells best in an area. Before it is measured, that counts as 1920 x 824. In one
 * that is smaller than a cell, it is the one with the largest cells.
 */
export function columnsOf(layout: GroupLayout, count: number, width: number, height: number) {
  if (count === 0) return 0;
  const { cell, aside } = shapes[layout];
  const area = { x: width || 1920, y: height || 824 };
  const across = Math.floor((area.x - aside.x) / cell.x);
  const down = Math.floor((area.y - aside.y) / cell.y);
  if (across < 1 || down < 1) {
    const sizes = Array.from({ length: count }, (_, index) => {
      const columns = index + 1;
      const rows = Math.ceil(count / columns);
      return Math.min(area.x / (columns * cell.x + aside.x), area.y / (rows * cell.y + aside.y));
    });
    return sizes.indexOf(Math.max(...sizes)) + 1;
  }
  const ratio = across / down;
  let rows = 1;
  while (count > rows * Math.ceil(rows * ratio)) rows++;
  return Math.ceil(count / rows);
}

/** Where a cell's field begins. Rows run to the right and back in turn, so that a group's cells always touch. */
export function fieldAt(layout: GroupLayout, index: number, columns: number): Point {
  const { pitch } = shapes[layout];
  const row = Math.floor(index / columns);
  const place = index % columns;
  const column = row % 2 ? columns - 1 - place : place;
  const isLower = layout === GroupLayout.Hexagon && column % 2 === 1;
  return { x: column * pitch.x, y: row * pitch.y + (isLower ? pitch.y / 2 : 0) };
}
