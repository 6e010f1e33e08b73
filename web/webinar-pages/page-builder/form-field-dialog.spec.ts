/*
 * Checks how typed options are split, and that writing these samples out with choicesText and
 * reading them again gives the same list.
 */
import { expect, it } from "vitest";
import { choicesIn, choicesText } from "./form-field-dialog.ts";

it.each([
  [" a, b ,,c", ["a", "b", "c"]],
  ["a, b\n", ["a", "b"]],
  ["Designer,\nEngineer,\nManager", ["Designer", "Engineer", "Manager"]],
  ["Thursday, early\nFriday, late\n\n", ["Thursday, early", "Friday, late"]],
  [",", []],
])("reads %j as %j", (text, choices) => {
  expect(choicesIn(text)).toEqual(choices);
  expect(choicesIn(choicesText(choices)), "when it is opened again").toEqual(choices);
});
