/*
 * Checks how free text becomes part of a file's name, and how the whole name is put together.
 */
import { expect, it } from "vitest";
import { buildExportFileName, sanitizeFileNamePart } from "./file-names.ts";

// Cutting comes before trimming the ends: "abc-def" cut to 4 is "abc-", then "abc". An emoji
// counts as one letter and is never split.
it.each([
  [undefined, 40, ""],
  [" -. : ", 40, ""],
  [" a  b --\tc ", 40, "a-b-c"],
  ["..report..", 40, "report"],
  ["abc def", 4, "abc"],
  ["../../etc/passwd\u0000", 40, "etcpasswd"],
  ["発表 👍👍", 4, "発表-👍"],
])("makes a part of a file's name of %j", (text, most, expected) => {
  expect(sanitizeFileNamePart(text, most)).toBe(expected);
});

it("names files after event, group and time", () => {
  // Months count from 0, so 2 is March.
  const date = new Date(2024, 2, 5, 9, 7, 3);
  const name = (eventName: string, group: { id: string; name: string } | null) =>
    buildExportFileName({ kind: "Transcript", eventName, group, date });
  expect(name("Weekly Sync: Q3/Q4", { id: "g42", name: "Team A" })).toBe(
    "Vimo_Transcript_Weekly-Sync-Q3Q4_Team-A-g42_2024-03-05_09-07-03.pdf",
  );
  expect(name("???", null)).toBe("Vimo_Transcript_Event_All-Groups_2024-03-05_09-07-03.pdf");
});
