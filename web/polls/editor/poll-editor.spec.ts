import { expect, it } from "vitest";
import type { PollLetter } from "../../../protocol/poll-record.ts";
import { isRemovable, nextOption } from "./option-rows.ts";
import { tidy } from "./poll-texts.ts";

it.each([
  ["AB", "", "C"],
  ["ABCDE", "E", "F"],
  ["ABCDEG", "E", null],
  ["ABCDEFGHIJKLMNOPQRST", "T", null],
])("with the options %s, %j can go and %j can come", (shown, removable, next) => {
  const letters = new Set([...shown] as PollLetter[]);
  expect([...letters].filter((letter) => isRemovable(letter, letters)).join("")).toBe(removable);
  expect(nextOption(letters)).toBe(next);
});

it.each([
  ["  when   do we launch? ", "When do we launch?"],
  ["élan", "Élan"],
  ["2 weeks", "2 weeks"],
  ["   ", ""],
])("keeps %j as %j", (typed, kept) => {
  expect(tidy(typed)).toBe(kept);
});
