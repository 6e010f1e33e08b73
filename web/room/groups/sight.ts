import type { Box, Point } from "../../core/boxes.ts";
import { clamp } from "../../core/clamp.ts";

/** A view of the area: where its origin is on the screen, and its scale. */
export interface Sight extends Point {
  scale: number;
}

interface Area {
  width: number;
  height: number;
}

const [smallest, largest] = [0.25, 4];

/**
 * The view that shows a box in the middle, as large as possible. None of the content around it is cut off while there
 * is empty space on the other side.
 */
export function sightOf(box: Box, area: Area, content = box): Sight {
  if (!box.width || !box.height || !area.width || !area.height) return { x: 0, y: 0, scale: 1 };
  const scale = Math.min(area.width / box.width, area.height / box.height, largest);
  const place = (from: "x" | "y", size: "width" | "height") => {
    const atStart = 0 - content[from] * scale;
    const atEnd = area[size] - (content[from] + content[size]) * scale;
    if (atEnd > atStart) return (atStart + atEnd) / 2;
    return clamp((area[size] - box[size] * scale) / 2 - box[from] * scale, atEnd, atStart);
  };
  return { x: place("x", "width"), y: place("y", "height"), scale };
}

/** The view at another scale, with the point under the pointer kept in place. */
export function zoomed(sight: Sight, factor: number, at: Point): Sight {
  const scale = clamp(sight.scale * factor, Math.min(smallest, sight.scale), largest);
  const change = scale / sight.scale;
  return { x: at.x - (at.x - sight.x) * change, y: at.y - (at.y - sight.y) * change, scale };
}

/** The part of the content in view, with so many more pixels on each side. */
export const shownBy = ({ x, y, scale }: Sight, { width, height }: Area, margin = 0): Box => ({
  x: (-x - margin) / scale,
  y: (-y - margin) / scale,
  width: (width + 2 * margin) / scale,
  height: (height + 2 * margin) / scale,
});

export const contains = (outer: Box, inner: Box) =>
  outer.x <= inner.x &&
  outer.y <= inner.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

export const touches = (one: Box, other: Box) =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;

/** The view after a move, never past the content's edges. An axis on which all of it fits stays in view. */
export function moved(sight: Sight, way: Point, area: Area, content: Area): Sight {
  const place = (axis: "x" | "y", size: "width" | "height") => {
    const free = area[size] - content[size] * sight.scale;
    return free < 0 ? clamp(sight[axis] + way[axis], free, 0) : clamp(sight[axis], 0, free);
  };
  return { ...sight, x: place("x", "width"), y: place("y", "height") };
}

/** The view after the area was resized: with the same middle, and as much of the content. */
export function resized(sight: Sight, from: Area, to: Area): Sight {
  if (!from.width || !from.height || !to.width || !to.height) return sight;
  const change = Math.min(to.width / from.width, to.height / from.height);
  return {
    x: to.width / 2 - (from.width / 2 - sight.x) * change,
    y: to.height / 2 - (from.height / 2 - sight.y) * change,
    scale: sight.scale * change,
  };
}

/** A view between two others; `way` goes from 0 to 1. The scale grows evenly to the eye. */
export function between(from: Sight, to: Sight, way: number): Sight {
  const scale = from.scale * (to.scale / from.scale) ** way;
  const part = Math.abs(to.scale - from.scale) < 1e-6 ? way : (scale - from.scale) / (to.scale - from.scale);
  return { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part, scale };
}
