/*
 * Checks where the corners of an outline lie after fields are merged and the line is moved
 * inwards. Corners are sorted, so neither the start nor the direction of the path matters.
 */
import { expect, it } from "vitest";
import { outlineOf } from "./outline.ts";

const square = (x: number, y: number) => [
  { x, y },
  { x: x + 10, y },
  { x: x + 10, y: y + 10 },
  { x, y: y + 10 },
];
/** The corners of a path, each where its curve bends. */
const corners = (path: string) => [...path.matchAll(/Q(\S+ \S+)/g)].map(([, corner]) => corner).sort();

it("goes around fields that touch as around one", () => {
  // An L of three squares. The points 10 0 and 20 10 lie on straight sides and vanish, and the
  // inner corner 10 10 moves to 11 9.
  const bent = outlineOf([square(0, 0), square(10, 0), square(10, 10)], 1, 2);
  expect(corners(bent)).toEqual(["1 1", "1 9", "11 19", "11 9", "19 1", "19 19"].sort());
});

it("goes around a place in the middle that belongs to others", () => {
  const places = [0, 10, 20].flatMap((x) => [0, 10, 20].map((y) => [x, y] as const));
  const ring = outlineOf(
    places.filter(([x, y]) => x !== 10 || y !== 10).map(([x, y]) => square(x, y)),
    1,
    2,
  );
  // The hole gets its own line, which moves away from the hole into the fields: 10 10 becomes 9 9.
  expect(corners(ring)).toEqual(["1 1", "1 29", "29 1", "29 29", "9 9", "9 21", "21 9", "21 21"].sort());
});
