/*
 * Checks three clock labels against the same milliseconds: negative times count as zero, parts of
 * a second are dropped, and hours run on past 24.
 */
import { expect, it } from "vitest";
import { formatClockLabel, fullClockLabel, timerLabel } from "./clock-labels.ts";

it.each([
  [-1, "00:00:00", "00:00", "0:00"],
  [59_999, "00:00:59", "00:59", "0:59"],
  [600_000, "00:10:00", "10:00", "10:00"],
  [3_725_000, "01:02:05", "01:02:05", "1:02:05"],
  [90_000_000, "25:00:00", "25:00:00", "25:00:00"],
])("writes %i ms as %s", (milliseconds, full, timer, short) => {
  expect([fullClockLabel, timerLabel, formatClockLabel].map((write) => write(milliseconds))).toEqual([
    full,
    timer,
    short,
  ]);
});
