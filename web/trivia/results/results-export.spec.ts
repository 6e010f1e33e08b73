/*
 * Checks the result sheets by writing a workbook to bytes, reading it back and comparing the text
 * of its rows. Two groups with two questions serve both tests: one fills the sheet for all groups,
 * the other the sheet for a single team. Row numbers are fixed in the expectations, so a row added
 * to a sheet shifts those after it.
 */
import { TestBed } from "@angular/core/testing";
import type { Workbook } from "@cj-tech-master/excelts";
import { expect, it } from "vitest";
import type { LeaderboardRow, TriviaQuestionResult } from "../../../protocol/room/trivia.ts";
import { ExportService } from "../../core/export/export-service.ts";
import { fillFullQuizSheet, fillTeamSheet } from "./results-export.ts";

/**
 * Group names begin with "=", which shows that they come back as plain text and not as formulas.
 * The time is in seconds: 65 for one right answer, 0 for none.
 */
const entry = (key: string, index: number, names: string[], correctAnswer: number): LeaderboardRow => ({
  key,
  value: {
    index,
    groupName: `=${key}`,
    names,
    correctAnswer,
    questionInCorrectAnswer: 1,
    attemptedQuestion: 2,
    totalQuestion: 2,
    answergiventime: 65 * correctAnswer,
  },
});
const answer = (id: number, selectedAnswer: "A" | "B" | "", answerGivenTime: number): TriviaQuestionResult => ({
  id,
  questionId: String(id),
  questionText: `Question ${String(id)}?`,
  time: 30_000,
  peerName: "Ana",
  optionA: "Yes",
  optionB: "No",
  optionC: "",
  optionD: "",
  correctAnswer: "A",
  selectedAnswer,
  answerGivenTime,
});
const first = entry("first", 1, ["Ana", "Bo"], 1);
const entries = [first, entry("second", 2, ["Cy"], 0)];
/**
 * Here times are in milliseconds. The 750 is below one second and must give an empty cell.
 */
const results = {
  first: [answer(0, "A", 65_000), answer(1, "B", 750)],
  second: [answer(0, "", 0), answer(1, "B", 3000)],
};

/** All rows of a file as it is read again. */
async function rowsOf(write: (workbook: Workbook) => void) {
  const { Workbook } = await TestBed.inject(ExportService).loadSpreadsheetLibrary();
  const [written, read] = [new Workbook(), new Workbook()];
  write(written);
  await read.xlsx.load(new Uint8Array(await written.xlsx.writeBuffer()));
  const sheet = read.getWorksheet("Quiz Results");
  // Reads six columns and trims them, as titles are padded with spaces.
  return (row: number) => [1, 2, 3, 4, 5, 6].map((column) => sheet?.getRow(row).getCell(column).text.trim());
}

it("writes every group's answers beside each other, and the standings below", async () => {
  const row = await rowsOf((workbook) => {
    fillFullQuizSheet(workbook, entries, results);
  });
  expect(row(1)[0]).toBe("Quiz Results");
  expect(row(2)).toEqual(["Team Name", "", "=first (Ana, Bo)", "=first (Ana, Bo)", "=second (Cy)", "=second (Cy)"]); // joined
  // The second group gave no answer here, so both of its cells are empty.
  expect(row(4)).toEqual(["1", "Question 0?", "A", "01:05", "", ""]);
  expect(row(5)).toEqual(["2", "Question 1?", "B", "", "B", "00:03"]);
  expect(row(6).slice(2)).toEqual(["1/2", "", "0/2", ""]);
  // The score is in row 6, two blank rows follow, and the title comes in row 9.
  expect(row(9)[0]).toBe("Leaderboard");
  expect(row(11)).toEqual(["1", "=first (Ana, Bo)", "1", "2", "01:05", ""]);
  expect(row(12)).toEqual(["2", "=second (Cy)", "0", "2", "00:00", ""]);
});

it("writes one group's answers for its players", async () => {
  const row = await rowsOf((workbook) => {
    fillTeamSheet(workbook, entries, first, results.first);
  });
  // The team's totals, in the order of the headings in row 2.
  expect(row(3)).toEqual(["=first (Ana, Bo)", "2", "2", "01:05", "1", "1"]);
  expect(row(8).slice(0, 5)).toEqual(["1", "Question 0?", "A", "A", "01:05"]);
  expect(row(10)[2]).toBe("1/2");
  expect(row(15)[1]).toBe("=first (Ana, Bo)");
});
