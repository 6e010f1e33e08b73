/*
 * Turns touching fields into one rounded SVG path. Sides that two fields share are dropped, and
 * the rest are chained into closed edges, one more for each hole. Each edge is then moved inwards
 * and its corners bent. All of this relies on fields that run clockwise and on shared corners with
 * exactly equal coordinates.
 */
import type { Point } from "../../core/boxes.ts";

const nameOf = ({ x, y }: Point) => `${String(x)} ${String(y)}`;
const minus = (one: Point, other: Point) => ({ x: one.x - other.x, y: one.y - other.y });
/**
 * The points must differ, as a length of 0 gives NaN.
 */
const towards = (from: Point, to: Point, distance: number) => {
  const { x, y } = minus(to, from);
  const length = Math.hypot(x, y);
  return { x: from.x + (x / length) * distance, y: from.y + (y / length) * distance };
};

/** A line around fields that touch, as an SVG path: `inset` inside their edge, with rounded corners. */
export function outlineOf(fields: readonly (readonly Point[])[], inset: number, radius: number) {
  return edgesOf(fields)
    .map((edge) => rounded(insetBy(edge, inset), radius))
    .join("");
}

/** The corners around all fields, clockwise. Two fields that touch have no edge between them. */
function edgesOf(fields: readonly (readonly Point[])[]) {
  const sides = new Map<string, Point[]>(); // from each corner to the next
  for (const field of fields)
    field.forEach((from, corner) => {
      const to = field[(corner + 1) % field.length] ?? from;
      // Neighbours that both run clockwise pass their shared side in opposite directions. So a
      // side whose reverse is already there removes that one and isn't added itself.
      const back = sides.get(nameOf(to));
      const shared = back?.findIndex((end) => nameOf(end) === nameOf(from)) ?? -1;
      if (back && shared >= 0) back.splice(shared, 1);
      else sides.set(nameOf(from), [...(sides.get(nameOf(from)) ?? []), to]);
    });

  const edges: Point[][] = [];
  for (const start of sides.values())
    while (start.length) {
      const edge: Point[] = [];
      // Each step takes a side out of the map, so none is used twice. The walk ends at a corner
      // with no side left, and `while` then starts another edge if sides remain.
      for (let next = start.pop(); next; next = sides.get(nameOf(next))?.pop()) edge.push(next);
      edges.push(
        edge.filter((corner, index) => !isStraight(edge.at(index - 1), corner, edge[(index + 1) % edge.length])),
      );
    }
  return edges;
}

function isStraight(before: Point | undefined, corner: Point, after: Point | undefined) {
  if (!before || !after) return false;
  const [one, other] = [minus(corner, before), minus(after, corner)];
  // The cross product is 0 if both sides point the same way: for 0 0, 10 0 and 20 0 it is 10 * 0 -
  // 0 * 10. The tolerance allows for rounding.
  return Math.abs(one.x * other.y - one.y * other.x) < 1e-6;
}

function insetBy(edge: readonly Point[], inset: number) {
  // A side turned by a quarter. As y grows downwards, this points into a clockwise field: a side
  // to the right gives 0 1, which is down. Holes run the other way, so theirs points away from the
  // hole.
  const inwards = (from: Point, to: Point) => {
    const { x, y } = minus(to, from);
    const length = Math.hypot(x, y);
    return { x: -y / length, y: x / length };
  };
  return edge.map((corner, index) => {
    const one = inwards(edge.at(index - 1) ?? corner, corner);
    const other = inwards(corner, edge[(index + 1) % edge.length] ?? corner);
    // Keeps both sides exactly `inset` away at any angle. At a right angle the normals' product is
    // 0, so with an inset of 1 the corner 0 0 moves to 1 1.
    const reach = inset / (1 + one.x * other.x + one.y * other.y);
    return { x: corner.x + (one.x + other.x) * reach, y: corner.y + (one.y + other.y) * reach };
  });
}

function rounded(edge: readonly Point[], radius: number) {
  const steps = edge.map((corner, index) => {
    const [before, after] = [edge.at(index - 1) ?? corner, edge[(index + 1) % edge.length] ?? corner];
    const shorter = Math.min(...[before, after].map((other) => Math.hypot(other.x - corner.x, other.y - corner.y)));
    // At most half the shorter side, so that the bends at both its ends can't overlap.
    const bend = Math.min(radius, shorter / 2);
    const [start, end] = [towards(corner, before, bend), towards(corner, after, bend)];
    return `${nameOf(start)}Q${nameOf(corner)} ${nameOf(end)}`;
  });
  // Each step ends after its bend, so L draws the straight part to the next one and Z the last.
  return `M${steps.join("L")}Z`;
}
