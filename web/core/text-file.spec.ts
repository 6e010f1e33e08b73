/*
 * Checks how lists pasted or loaded from files are split into rows, and how the bytes of a file
 * become text whatever encoding it has.
 */
import { expect, it } from "vitest";
import { rowsOf, textOf } from "./text-file.ts";

it.each([
  ["commas", "Name,Mail\nAna,ana@example.com", "Name|Mail / Ana|ana@example.com"],
  [
    "semicolons, with a comma in a name",
    "Name;Mail\r\nLopez, Ana;ana@example.com\r\n",
    "Name|Mail / Lopez, Ana|ana@example.com",
  ],
  ["tabs", "Ana\tana@example.com", "Ana|ana@example.com"],
  ["quoted commas, quotes and lines", '"Lopez, ""Ana""","a\nb"\n', 'Lopez, "Ana"|a\nb'],
  [
    "a stray quote, which ends no sooner than the next one begins",
    '"Ana,ana@example.com\nBo,bo@example.com\n"Roe, Cy",cy@example.com',
    '"Ana|ana@example.com / Bo|bo@example.com / Roe, Cy|cy@example.com',
  ],
  ["a column of addresses, with gaps", "a@example.com\n\n b@example.com ", "a@example.com / b@example.com"],
  ["an empty cell", "Ana,,Sweden", "Ana||Sweden"],
  ["nothing", "", ""],
])("reads %s", (_case, text, rows) => {
  // Cells are joined with "|" and rows with " / ", so one string shows both where a cell ends and
  // where a row does.
  expect(
    rowsOf(text)
      .map((row) => row.join("|"))
      .join(" / "),
  ).toBe(rows);
});

// All three spell the same word. In the last one 0xeb stands alone, which is invalid in UTF-8, so
// the strict decoder throws and Windows-1252 reads it.
it.each([
  ["UTF-8 with a mark in front", [0xef, 0xbb, 0xbf, 0x5a, 0x6f, 0xc3, 0xab]],
  ["Excel's Unicode text", [0xff, 0xfe, 0x5a, 0, 0x6f, 0, 0xeb, 0]],
  ["an old encoding", [0x5a, 0x6f, 0xeb]],
])("reads accents in %s", async (_case, bytes) => {
  expect(await textOf(new Blob([new Uint8Array(bytes)]))).toBe("Zoë");
});
