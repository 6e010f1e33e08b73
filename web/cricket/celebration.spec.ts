/*
 * Checks that a mark shows for the first 3 of every 20 seconds, for a `singleSix` only once, and
 * not at or past the clip's end.
 */
import { expect, it } from "vitest";
import { celebrationOf } from "./celebration.ts";

it.each([
  ["four", 20.9, 60, "4"],
  ["four", 22.9, 60, "4"],
  ["four", 23, 60, null],
  ["singleFour", 0, 20, "4"],
  ["singleSix", 2.5, 60, "6"],
  ["singleSix", 20.5, 60, null],
  ["batsmanWicket", 0, 20, "W"],
  ["bowlerWicket", 0, 20, null],
  ["", 0, 180, null],
  ["six", 0, 0, null],
  ["six", 20, 20, null],
] as const)("celebrates in a clip %s at %s s of %s: %s", (kind, position, length, mark) => {
  expect(celebrationOf(kind, position, length)).toBe(mark);
});
