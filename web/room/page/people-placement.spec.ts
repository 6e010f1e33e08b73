/*
 * Checks `placePeople` with plain numbers: the columns it picks for typical stages, and rules that
 * must hold for whole ranges of counts. The expected columns are fixed examples, while the other
 * tests recompute rows, filled area and visible people from the returned placement.
 */
import { describe, expect, it } from "vitest";
import { gap, placePeople } from "./people-placement.ts";

/**
 * Width and height of each stage in pixels. Only "phone" is narrow and upright enough for the
 * phone's shapes and its two columns from four people on.
 */
const stages = {
  wide: [1416, 752],
  "wide with a panel": [1052, 752],
  small: [1000, 552],
  phone: [374, 696],
} as const;

describe("people on the stage", () => {
  // For three people on the wide stage, one column gives tiles of 477 by 245, two give 704 by 372
  // and three 466 by 388, so two win.
  it.each([
    ["wide", 1, 1],
    ["wide", 2, 2],
    ["wide", 3, 2],
    ["wide", 4, 2],
    ["wide", 5, 3],
    ["wide", 9, 3],
    ["wide", 25, 5],
    ["phone", 2, 1],
    ["phone", 5, 2],
    ["phone", 25, 2],
  ] as const)("%s, %i people: %i in a row", (stage, count, columns) => {
    const [width, height] = stages[stage];
    expect(placePeople(count, width, height).columns).toBe(columns);
  });

  it("stand below a phone's slides as many in a row as that wants", () => {
    // One column gives 261 by 134 and two only 183 by 126, so two come about only by the last
    // argument.
    expect(placePeople(3, 374, 420, true).columns).toBe(1);
    for (const count of [2, 3]) expect(placePeople(count, 374, 420, true, 2).columns).toBe(2);
  });

  it.each(Object.entries(stages))("never leave the %s stage, and fill it well", (_, [width, height]) => {
    for (let count = 1; count <= 49; count++) {
      const place = placePeople(count, width, height);
      const rows = Math.ceil(count / place.columns);
      expect(place.columns * (place.width + gap) - gap).toBeLessThanOrEqual(width);
      // Scrolling rows are higher than the stage by design, so only their width is checked.
      if (place.scrolls) continue;
      expect(rows * (place.height + gap) - gap).toBeLessThanOrEqual(height);
      // Counts the empty places of the last row too, so they don't lower the share.
      const places = rows * place.columns;
      // Two people can't fill it without losing half of their pictures.
      const least = count === 2 ? 0.65 : 0.8;
      expect((places * place.width * place.height) / (width * height)).toBeGreaterThan(least);
    }
  });

  it.each([
    ["alone", 1416, 752, false, undefined],
    ["alone on a phone", 374, 696, false, undefined],
    ["alone on a small phone", 344, 480, false, undefined],
    ["beside a screen", 356, 600, true, undefined],
    ["beside a screen, in a low window", 495, 472, true, undefined],
    ["beside a screen and a panel", 176, 472, true, undefined],
    ["below a screen", 978, 96, true, undefined],
    ["below a screen, in two low rows", 978, 150, true, undefined],
    ["below a screen on a phone", 344, 278, true, 2],
  ] as const)("%s: one more hides a few of them at most", (_, width, height, isBeside, inRow) => {
    // How many people are wholly visible without scrolling, for 1 to 130 people. At 978 by 96,
    // eight fit in one row, and the ninth makes it scroll with eight still visible.
    const seen = Array.from({ length: 130 }, (_, index) => {
      const place = placePeople(index + 1, width, height, isBeside, inRow);
      const rows = Math.floor((height + gap) / (place.height + gap));
      return Math.min(index + 1, rows * place.columns);
    });
    // The step from fitting to scrolling may cost people in sight, but less than 15 percent.
    for (const [index, before] of seen.slice(0, -1).entries()) expect(seen[index + 1]).toBeGreaterThan(0.85 * before);
  });

  it("show the next row's edge when they don't all fit", () => {
    const { height, scrolls } = placePeople(60, 374, 696);
    expect(scrolls).toBe(true);
    // Five rows of 127 and their gaps take 675 pixels, which leaves 21 for the sixth.
    expect(696 % (height + gap)).toBeGreaterThan(10);
  });
});
