/*
 * Checks the scale of the worm chart at its limits, and how the dots of one over are stacked.
 */
import { expect, it } from "vitest";
import { getStepSize, getTeamChartData, getWicketsData } from "./charts.ts";

it("draws lines in steps that suit the larger total", () => {
  expect([48, 50, 51, 100, 101, 400, 401].map(getStepSize)).toEqual([5, 5, 10, 10, 15, 40, 50]);
});

it("piles up the wickets of an over, the last one lowest", () => {
  const over = { totalRuns: 87, wickets: 3, wicketsData: ["first", "second", "third"] };
  expect(getTeamChartData([over])).toEqual([0, 87]);
  // With a step of 10, dots are 0.4 * 10 = 4 runs apart, from 87 upwards.
  expect(getWicketsData([over], 10)).toEqual([
    { at: 1, runs: 87, label: "third" },
    { at: 1, runs: 91, label: "second" },
    { at: 1, runs: 95, label: "first" },
  ]);
});
