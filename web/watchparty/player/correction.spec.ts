/*
 * Checks the next speed for a lag and a present speed: 0.02 seconds behind keeps 1.01 but doesn't
 * leave 1.
 */
import { expect, it } from "vitest";
import { speedFor } from "./correction.ts";

it.each([
  ["in step", 0.02, 1, 1],
  ["a little behind", 0.05, 1, 1.01],
  ["far behind", 0.2, 1.01, 1.02],
  ["ahead", -0.05, 1, 0.99],
  ["almost back", 0.02, 1.01, 1.01],
  ["back", 0.005, 1.01, 1],
  ["past the others", -0.02, 1.01, 1],
])("brings back who is %s", (_, behind, speed, next) => {
  expect(speedFor(behind, speed)).toBeCloseTo(next);
});
