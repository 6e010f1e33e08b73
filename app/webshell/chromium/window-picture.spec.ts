/*
 * Checks by worked sizes where `placeOf` finds a page of 1000 by 701 pixels in its window.
 */
import { expect, it } from "vitest";
import { placeOf } from "./window-picture.ts";

const none = { left: 0, right: 0, top: 0, bottom: 0 };
const shadows = { left: 16, right: 16, top: 10, bottom: 22 };

// With shadows, 765 - 10 - 22 leaves 733, which is 32 more than 701, so y is 10 + 32. Odd heights
// are cut to even ones.
it.each([
  ["fills it", { width: 1000, height: 701, shadows: none }, [0, 0, 1000, 700]],
  ["lies below a title", { width: 1000, height: 733, shadows: none }, [0, 32, 1000, 700]],
  ["lies below a title, within a border", { width: 1008, height: 737, shadows: none }, [4, 32, 1000, 700]],
  ["has shadows around it", { width: 1032, height: 765, shadows }, [16, 42, 1000, 700]],
  ["doesn't know yet that it became smaller", { width: 800, height: 600, shadows: none }, [0, 0, 800, 600]],
])("finds a page that %s", (_, window, [x, y, width, height]) => {
  expect(placeOf({ width: 1000, height: 701 }, { ...window, isShown: true })).toEqual({ x, y, width, height });
});
