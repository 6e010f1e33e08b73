/*
 * Checks meterLevel at both ends of its range, at steps in between, and with NaN.
 */
import { expect, it } from "vitest";
import { meterLevel } from "./meter-level.ts";

it.each([
  [-Infinity, 0],
  [-80.1, 0],
  [-80, 2],
  [-70, 3],
  [-10.1, 8],
  [-10, 9],
  [-0.1, 9],
  [0, 0],
  [Number.NaN, 0],
])("%d dB is level %d", (decibels, level) => {
  expect(meterLevel(decibels)).toBe(level);
});
