/*
 * Lists the columns of a question bank and colours the cells of its rows. Both functions walk the
 * same list, and a column's place in it decides which cell is coloured, so a change of order moves
 * the colours too.
 */
import type { Row } from "@cj-tech-master/excelts";
import { fill } from "./header-row.ts";

/** The columns of a question bank, in the order in which it is read back. */
export const questionColumns = [
  { key: "questionText", header: "Question" },
  { key: "questionImage", header: "Question Image" },
  { key: "questionVideo", header: "Question Video" },
  { key: "startTime", header: "Start Time" },
  { key: "endTime", header: "End Time" },
  { key: "optionA", header: "Option A" },
  { key: "optionAImage", header: "Option A Image" },
  { key: "optionB", header: "Option B" },
  { key: "optionBImage", header: "Option B Image" },
  { key: "optionC", header: "Option C" },
  { key: "optionCImage", header: "Option C Image" },
  { key: "optionD", header: "Option D" },
  { key: "optionDImage", header: "Option D Image" },
  { key: "correctOption", header: "Correct Option" },
  { key: "time", header: "Time" },
] as const;

export type QuestionRow = Record<(typeof questionColumns)[number]["key"], string | number>;

/** Makes the columns green that a question needs, and the optional ones yellow. */
export function styleQuestionHeader(header: Row) {
  questionColumns.forEach(({ key }, index) => {
    // The pattern heeds case: `optionAImage` and `startTime` match and turn yellow, while `time`
    // doesn't and stays green.
    const isMedia = /Image|Video|startTime|endTime/.test(key);
    // Cells are counted from 1, the list from 0.
    header.getCell(index + 1).fill = fill(isMedia ? "FFFFEB9C" : "FFCCFFE5");
  });
}

export function fillEmptyCells(row: Row) {
  questionColumns.forEach((_, index) => {
    const cell = row.getCell(index + 1);
    // The number 0 is a value, so its cell isn't marked as empty.
    if (cell.value === null || cell.value === "") cell.fill = fill("FFFAFAD2");
  });
}
