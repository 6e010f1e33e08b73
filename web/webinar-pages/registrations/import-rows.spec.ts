/*
 * Checks the import parser from raw text to judged rows. The table covers layouts that have to be
 * read without a problem; the tests after it cover rows that need mending, the way back from rows
 * to text, and duplicates.
 */
import { expect, it } from "vitest";
import { judgedRows, parseImportText, textOfRows } from "./import-rows.ts";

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
  [
    "the columns of another program, by their heads",
    "Company,E-mail address,First Name,Last Name\nAcme,ana@example.com,Ana,Lopez\n,bo@example.com,Bo,",
    [
      ["Ana Lopez", "ana@example.com"],
      ["Bo", "bo@example.com"],
    ],
  ],
  [
    "an exported list with answers of several lines",
    'Name,Email,Why?\nAna,ana@example.com,"First,\r\nthe stars\n\nthen ""all""" \nBo,bo@example.com,"No',
    [
      ["Ana", "ana@example.com"],
      ["Bo", "bo@example.com"],
    ],
  ],
  ["an address that holds the word", "email@example.com", [["Guest Attendee", "email@example.com"]]],
])("reads %s", (_, text, people) => {
  expect(parseImportText(text).map(({ name, email }) => [name, email])).toEqual(people);
  expect(parseImportText(text).every(({ problem }) => problem === null)).toBe(true);
});

it("keeps what doesn't fit in sight, with the reason, and what was mended in the text", () => {
  const rows = parseImportText('"Ana\nLopez"\nBo, bo@example.com, Oslo\nCy, cy at home\n\nDi, di@example.com');
  expect(rows.map(({ problem, line }) => [problem, line])).toEqual([
    ["No address", 0],
    ["Has a space", 2],
    ["No @", 3],
    [null, 5],
  ]);
  const mended = rows.map((row) => (row.name === "Cy" ? { ...row, name: "Cy, Jr", email: "cy@example.com" } : row));
  // The name's comma has to be quoted on the way out, or "Jr" would be read as part of the
  // address.
  expect(parseImportText(textOfRows(mended))[2]).toMatchObject({
    name: "Cy, Jr",
    email: "cy@example.com",
    problem: null,
  });
});

it("gives one place to an address that stands there twice", () => {
  const rows = parseImportText("ana@example.com\nbo@example.com\nAna, Ana@Example.com");
  const problems = (list: typeof rows) => judgedRows(list, new Set(["bo@example.com"])).map(({ problem }) => problem);
  expect(problems(rows)).toEqual([null, "Registered already", "Twice in the list"]);
  // Once the first Ana is gone, judging again clears the "Twice in the list" that the second one
  // carried.
  expect(problems(judgedRows(rows, new Set()).slice(1))).toEqual(["Registered already", null]);
});
