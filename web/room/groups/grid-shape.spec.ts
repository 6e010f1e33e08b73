/*
 * Checks how many columns a layout gets and where its cells land. The expected numbers follow from
 * the cell sizes in `shapes`, so a change to those shifts these tables.
 */
import { describe, expect, it } from "vitest";
import { GroupLayout } from "../../../protocol/enumerations.ts";
import { columnsOf, fieldAt } from "./grid-shape.ts";

describe("columns before the area is measured", () => {
  it.each([
    [GroupLayout.Hexagon, [1, 2, 3, 4, 3, 3, 4, 4, 5, 5, 6, 8, 7, 10]],
    [GroupLayout.Square, [1, 2, 3, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 8]],
    [GroupLayout.Rectangle, [1, 2, 2, 2, 3, 3, 3, 3, 3, 4, 4, 4, 5, 6]],
  ])("%s", (layout, columns) => {
    const counts = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 16, 20, 30];
    // A width and height of 0 fall back to 1920 x 824. Twelve squares: 6 fit across and 2 down, a
    // ratio of 3, so two rows of 6 hold them and the answer is 6.
    expect(counts.map((count) => columnsOf(layout, count, 0, 0))).toEqual(columns);
  });
});

// Too low or too narrow means that not even one cell fits that way. Then the scale decides: 12
// squares in 280 x 500 come out at 0.28 in two columns, 0.31 in three and 0.23 in four.
it.each([
  ["nobody", GroupLayout.Square, 0, 1920, 824, 0],
  ["an area that is too low: one row", GroupLayout.Square, 7, 1000, 200, 7],
  ["a honeycomb lower than half a cell: one row", GroupLayout.Hexagon, 8, 978, 96, 8],
  ["an area that is too narrow: one column", GroupLayout.Square, 5, 200, 1000, 1],
  ["a narrow and low area: as many as show them largest", GroupLayout.Square, 12, 280, 500, 3],
])("%s", (_, layout, count, width, height, columns) => {
  expect(columnsOf(layout, count, width, height)).toBe(columns);
});

it("fills rows to the right and back in turn", () => {
  const places = (layout: GroupLayout, count: number) =>
    Array.from({ length: count }, (_, index) => fieldAt(layout, index, 3)).map(({ x, y }) => [x, y]);
  // The fourth field starts under the third, at x 600, as the second row runs back.
  expect(places(GroupLayout.Square, 5)).toEqual([
    [0, 0],
    [300, 0],
    [600, 0],
    [600, 300],
    [300, 300],
  ]);
  expect(places(GroupLayout.Hexagon, 5)).toEqual([
    [0, 0],
    [225, 135],
    [450, 0],
    [450, 270],
    [225, 405],
  ]);
});
