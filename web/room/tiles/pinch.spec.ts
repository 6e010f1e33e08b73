/*
 * Drives a `Pinch` without a page: each case begins with finger 1 down at (100, 100), and the
 * picture fills a box of 400 by 300.
 */
import { beforeEach, expect, it } from "vitest";
import { Pinch } from "./pinch.ts";

const box = { clientWidth: 400, clientHeight: 300 };
let pinch: Pinch;

beforeEach(() => {
  pinch = new Pinch();
  pinch.down(1, { x: 100, y: 100 });
});

it.each([
  [300, 3],
  [500, 4],
  [50, 1],
])("fingers that go from 100 to %i px apart scale to %i", (distance, scale) => {
  pinch.down(2, { x: 200, y: 100 });
  pinch.move(2, { x: 100 + distance, y: 100 }, box);
  expect(pinch.scale).toBe(scale);
});

it("goes on with the finger that stays, up to the picture's edge", () => {
  pinch.down(2, { x: 200, y: 100 });
  pinch.move(2, { x: 300, y: 100 }, box);
  pinch.up(2);
  expect(pinch.translateX).toBe(0);
  pinch.move(1, { x: 130, y: 90 }, box);
  expect([pinch.translateX, pinch.translateY]).toEqual([30, -10]);
  // At scale 2 the edges lie 400 × (2 − 1) / 2 = 200 and 150 pixels away, so this move, 800 right
  // and 1000 up, is cut to 200 and -150.
  pinch.move(1, { x: 900, y: -900 }, box);
  expect([pinch.translateX, pinch.translateY]).toEqual([200, -150]);
});

it("neither moves an unscaled picture nor pinches with fingers on one spot", () => {
  pinch.move(1, { x: 200, y: 200 }, box);
  // The move before was noted though it shifted nothing, so both fingers now share a spot.
  pinch.down(2, { x: 200, y: 200 });
  pinch.move(2, { x: 400, y: 200 }, box);
  expect(pinch.transform).toBe("translate3d(0px, 0px, 0) scale(1)");
});
