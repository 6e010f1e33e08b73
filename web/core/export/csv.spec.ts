/*
 * Checks that cells like "=1+1" get a quote in front while numbers and telephones don't, and that
 * the language picks the separator.
 */
import { expect, it } from "vitest";
import { csvCell, csvFile } from "./csv.ts";

it.each([
  ['Ana "Ace" Lopez, Bo', '"Ana ""Ace"" Lopez, Bo"'],
  ["=1+1", `"'=1+1"`],
  ["@SUM(A1)", `"'@SUM(A1)"`],
  ["+1+cmd|'/C calc'!A0", `"'+1+cmd|'/C calc'!A0"`],
  ["＝1+1", `"'＝1+1"`],
  ["-3", '"-3"'],
  ["+46 (70) 174-06", '"+46 (70) 174-06"'],
])("writes %s so that nothing runs", (text, cell) => {
  expect(csvCell(text)).toBe(cell);
});

it.each([
  ["en", '"José","1"'],
  ["de", '"José";"1"'],
])("writes a file that Excel reads in %s", async (language, line) => {
  const bytes = await csvFile([["José", "1"]], language).arrayBuffer();
  // Without ignoreBOM the decoder would drop the mark and the test couldn't see it.
  expect(new TextDecoder("utf-8", { ignoreBOM: true }).decode(bytes)).toBe(`\uFEFF${line}`);
});
