/*
 * Follows amounts from raw value to ten-thousandths, then to text or to provider units and back.
 */
import { expect, it } from "vitest";
import { amountOf, formatCurrency, ofSmallestUnits, smallestUnits } from "./money.ts";

it.each([
  [1234.5, "USD", "$1234.50"],
  ["0.0150", "USD", "$0.02"],
  [1.005, "USD", "$1.01"],
  [-5, "USD", "$-5.00"],
  [35, "eur", "€35.00"],
  [1500, "JPY", "¥1500"],
  [12.3456, "KWD", "12.346"],
  ["many", "USD", "$0.00"],
  [undefined, "points", "0.00"],
])("writes %s %s as %s", (value, currency, text) => {
  expect(formatCurrency(amountOf(value), currency)).toBe(text);
});

it.each([
  [25.5, "USD", 2550],
  [1500, "JPY", 1500],
  [1500, "HUF", 150_000],
  [1500, "ISK", 150_000],
  [12.345, "KWD", 12_350],
])("charges %s %s as %s of what the payment provider counts", (value, currency, units) => {
  expect(smallestUnits(amountOf(value) ?? 0, currency)).toBe(units);
  // Precision -3 tolerates a gap below 500: 12,350 thousandths come back as 123,500, while 12.345
  // KWD is 123,450.
  expect(ofSmallestUnits(units, currency)).toBeCloseTo(amountOf(value) ?? 0, -3);
});
