import { expect, it } from "vitest";
import { parseImportText, textOfRows } from "./import-rows.ts";

it.each([
  ["a saved sheet", 'Name;Email\r\n"O\'Brien, Ana";ana@example.com\r\n\r\n', [["O'Brien, Ana", "ana@example.com"]]],
  [
    "addresses alone",
    "ana@example.com\nbo@example.com",
    [
      ["Guest Attendee", "ana@example.com"],
      ["Guest Attendee", "bo@example.com"],
    ],
  ],
  ["a head without a list", "Name, Email", []],
  ["an address that holds the word", "email@example.com", [["Guest Attendee", "email@example.com"]]],
])("reads %s", (_, text, people) => {
  expect(parseImportText(text).map(({ name, email }) => [name, email])).toEqual(people);
  expect(parseImportText(text).every(({ valid }) => valid)).toBe(true);
});

it("keeps what doesn't fit in sight, and what was mended in the text", () => {
  const rows = parseImportText("Ana\nBo, bo@example.com, Oslo\nCy, cy at home\n\nDi, di@example.com");
  expect(rows.map(({ valid, line }) => [valid, line])).toEqual([
    [false, 0],
    [false, 1],
    [false, 2],
    [true, 4],
  ]);
  const mended = rows.map((row) => (row.name === "Cy" ? { ...row, name: "Cy, Jr", email: "cy@example.com" } : row));
  expect(parseImportText(textOfRows(mended))[2]).toMatchObject({
    name: "Cy, Jr",
    email: "cy@example.com",
    valid: true,
  });
});
