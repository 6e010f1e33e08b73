/*
 * Pins down the base of six balls in an over and the two decimals of rates.
 */
import { expect, it } from "vitest";
import { ballsToOvers, formulaEcon, formulaEconOV, formulaSR } from "./figures.ts";

it("writes overs and rates as score boards do", () => {
  expect([0, 5, 6, 14].map(ballsToOvers)).toEqual(["0.0", "0.5", "1.0", "2.2"]);
  expect([formulaSR(25, 20), formulaSR(3, 0), formulaEcon(25, 22)]).toEqual(["125.00", "0.00", "6.82"]);
  // "4.3" means 4 * 6 + 3 = 27 balls, so 30 runs give 6.67.
  expect([formulaEconOV(30, "4"), formulaEconOV(30, "4.3"), formulaEconOV(25, "3.4")]).toEqual([
    "7.50",
    "6.67",
    "6.82",
  ]);
});
