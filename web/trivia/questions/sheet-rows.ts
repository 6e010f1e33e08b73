import type { SheetField, SheetRow } from "../../../protocol/question-sheet.ts";
import { questionColumns } from "../../core/export/question-bank.ts";

/** A column's place in the file for each field; -1 where the file has none. */
export type Columns = Record<SheetField, number>;

/** What a question can't do without. */
export const neededFields: readonly SheetField[] = ["questionText", "optionA", "optionB", "correctOption", "time"];

const isSame = (one: string, other: string) => one.trim().toLowerCase() === other.toLowerCase();

/** By the headers that the template has, wherever they stand. */
export const columnsOf = (headers: readonly string[]) =>
  Object.fromEntries(
    questionColumns.map(({ key, header }) => [key, headers.findIndex((found) => isSame(found, header))]),
  ) as Columns;

/** As the template has them, with or without the two columns of a video's part: nothing is left to choose. */
export function isTemplate(headers: readonly string[]) {
  const found = headers.filter((header) => header.trim());
  const expected = questionColumns
    .filter(({ key }) => found.length > 13 || (key !== "startTime" && key !== "endTime"))
    .map(({ header }) => header);
  return found.length === expected.length && expected.every((header, index) => isSame(headers[index] ?? "", header));
}

/** Every row in which anything stands. */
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
