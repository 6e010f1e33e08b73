/*
 * Checks that a price gives one amount whichever separators and digits it is typed with, and null
 * for text without one.
 */
import { expect, it } from "vitest";
import { typedAmount } from "./typed-digits.ts";

it.each([
  ["49,90", 49.9],
  ["49.9", 49.9],
  ["1,200.50", 1200.5],
  ["1.200,50", 1200.5],
  ["1 200", 1200],
  ["1,200", 1200],
  [",5", 0.5],
  ["４９，９０", 49.9],
  ["0", 0],
  ["", null],
  [",", null],
  ["free", null],
  ["-5", null],
])("takes %j as %j", (text, amount) => {
  expect(typedAmount(text)).toBe(amount);
});
