import { expect, it } from "vitest";
import { csvCell } from "./csv.ts";

it.each([
  ['Ana "Ace" Lopez, Bo', '"Ana ""Ace"" Lopez, Bo"'],
  ["=1+1", `"'=1+1"`],
  ["@SUM(A1)", `"'@SUM(A1)"`],
  ["+1+cmd|'/C calc'!A0", `"'+1+cmd|'/C calc'!A0"`],
  ["-3", '"-3"'],
  ["+46 (70) 174-06", '"+46 (70) 174-06"'],
])("writes %s so that nothing runs", (text, cell) => {
  expect(csvCell(text)).toBe(cell);
});
