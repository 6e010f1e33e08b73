/*
 * Removes pencil strokes along the way of the pointer and leaves other kinds of objects alone.
 * Each reported point closes a segment that began at the one before, and strokes near that segment
 * are removed at once, so a cancelled gesture brings none back.
 */
import type { WbObject } from "../../../../protocol/room/whiteboard.ts";
import type { Box, Point } from "../../../core/boxes.ts";
import { boxBetween, boxOf, pointsOf } from "../boxes.ts";
import type { Gesture, Hand } from "../hand.ts";
import { isCrossed } from "../stroke-path.ts";

const reach = 6;

/** The measures of strokes, which never change once they are drawn. */
const measured = new WeakMap<WbObject, { box: Box; points: Point[] }>();

/** Takes away the strokes that it passes over while it is pressed. */
export function erase(hand: Hand, start: Point): Gesture {
  let last = start;
  const pass = (to: Point) => {
    // The strokes come as a finished array, so removing them can't disturb the walk through the
    // objects.
    for (const { id } of strokesOn(hand.objects.values(), last, to)) hand.change({ type: "removeObj", id });
    last = to;
  };
  // A segment from start to start tests the pressed place before any movement.
  pass(start);
  return { move: (points) => points.forEach(pass), end: () => {} };
}

function strokesOn(objects: Iterable<WbObject>, a: Point, b: Point) {
  const way = boxBetween(a, b);
  return [...objects].filter((object) => {
    if (object.type !== "pencil") return false;
    const { box, points } = measured.get(object) ?? { box: boxOf(object), points: pointsOf(object.points) };
    measured.set(object, { box, points });
    // A thickness of 10 gives 6 + 5 = 11.
    const near = reach + Number(object.pencilThickness) / 2;
    return isNear(way, box, near) && isCrossed(points, a, b, near);
  });
}

/**
 * A cheap test before the exact one: boxes spanning 0 to 10 and 20 to 30 pass at 11, as 20 - 11 =
 * 9.
 */
const isNear = (a: Box, b: Box, near: number) =>
  a.x - near <= b.x + b.width &&
  b.x - near <= a.x + a.width &&
  a.y - near <= b.y + b.height &&
  b.y - near <= a.y + a.height;
