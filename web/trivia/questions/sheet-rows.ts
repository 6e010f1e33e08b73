import type { SheetField, SheetRow } from "../../../protocol/question-sheet.ts";
import { questionColumns } from "../../core/export/question-bank.ts";

/** The index of each field's column; -1 where the file has none. */
export type Columns = Record<SheetField, number>;

/** The fields that every question needs. */
export const neededFields: readonly SheetField[] = ["questionText", "optionA", "optionB", "correctOption", "time"];

const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.toLowerCase();

/** The columns by the template's titles, in whatever order. */
export const columnsOf = (headers: readonly string[]) =>
  Object.fromEntries(
    questionColumns.map(({ key, header }) => [key, headers.findIndex((found) => isSame(found, header))]),
  ) as Columns;

/** Whether a file has the template's columns, with or without those for a video's part. */
export function isTemplate(headers: readonly string[]) {
  const found = headers.filter((header) => header.trim());
  const expected = questionColumns
    .filter(({ key }) => found.length > 13 || (key !== "startTime" && key !== "endTime"))
    .map(({ header }) => header);
  return found.length === expected.length && expected.every((header, index) => isSame(headers[index] ?? "", header));
}

/** All rows that aren't empty. */
export const rowsOf = (rows: readonly (readonly (string | null)[])[], columns: Columns, eventId: string): SheetRow[] =>
  rows
    .filter((row) => row.some((cell) => cell?.trim()))
    .map((row) => ({
      ...(Object.fromEntries(questionColumns.map(({ key }) => [key, row[columns[key]]?.trim() || null])) as Omit<
        SheetRow,
        "eventId" | "triviaType"
      >),
      eventId,
      triviaType: "normal",
    }));
