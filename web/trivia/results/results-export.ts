/*
 * Builds spreadsheets of trivia results and downloads them. Small helpers append titles, headers
 * and rows from top to bottom, so the order of calls is the layout of the sheet. Three fill
 * functions use them: for all groups, for one team and for people who played alone, each ending
 * with a leaderboard. ResultsExport picks the fill function and passes it as a callback to one
 * save method, which loads the library, fills a new workbook, downloads it and offers another try
 * on failure.
 */
import { inject, Service } from "@angular/core";
import type { Row, Workbook, Worksheet } from "@cj-tech-master/excelts";
import type { CampusAnswer, CampusResult } from "../../../protocol/room/campus-trivia.ts";
import type { LeaderboardRow, TriviaQuestionResult } from "../../../protocol/room/trivia.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { ExportService } from "../../core/export/export-service.ts";
import { fill, markHeader } from "../../core/export/header-row.ts";
import { asSentence } from "../../core/sentence.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { minutesAndSeconds } from "./display-pipes.ts";

/**
 * Results by group id. Partial, as a group may have none, so a lookup must allow for undefined.
 */
type Results = Partial<Record<string, readonly TriviaQuestionResult[]>>;

const answerTime = "Time taken to gives the answer";
const total = "Answers : correct/total";
const middle = { horizontal: "center", vertical: "middle", wrapText: true } as const;

/** Seconds as minutes and seconds: 01:05. */
const getAnswertime = (seconds: number) => minutesAndSeconds(seconds * 1000).join(":");
/** The same for milliseconds; empty for less than a second. */
const getCorrectAnswertime = (milliseconds: number) =>
  milliseconds < 1000 ? "" : minutesAndSeconds(milliseconds).join(":");
/** Milliseconds as 01:01:234. */
const exactTime = (milliseconds: number) =>
  [...minutesAndSeconds(milliseconds), String(Math.floor(milliseconds) % 1000).padStart(3, "0")].join(":");
/** "Night Owls (Ana, Bo)" */
const teamOf = ({ value }: LeaderboardRow) => `${value.groupName} (${value.names.join(", ")})`;
/**
 * One right answer of two questions gives "1/2", which is text and not a number.
 */
const scoreOf = ({ value }: LeaderboardRow) => `${String(value.correctAnswer)}/${String(value.totalQuestion)}`;

/** Adds a title, with spaces that bring it to the middle of what is in sight. */
function addTitle(sheet: Worksheet, words: string, size: number, lastColumn: number) {
  const row = sheet.addRow([" ".repeat(112) + words]);
  row.font = { bold: true, size };
  row.getCell(1).fill = fill("FFCB7FFA");
  // Takes the number from the row just added, as the title lands wherever the sheet has got to.
  sheet.mergeCells(row.number, 1, row.number, lastColumn);
}

function addHeader(sheet: Worksheet, headings: string[]) {
  const row = addCells(sheet, headings);
  markHeader(row);
}

/**
 * Appends a row and returns it, so that callers can merge or colour its cells by number.
 */
function addCells(sheet: Worksheet, cells: (string | number)[]) {
  const row = sheet.addRow(cells);
  row.alignment = middle;
  return row;
}

const markAnswer = (row: Row, column: number, isRight: boolean) =>
  (row.getCell(column).fill = fill(isRight ? "FFC6EFCE" : "FFFFC7CE"));

function addLeaderboardTitle(sheet: Worksheet) {
  // Two blank rows keep the standings apart from the answers above.
  sheet.addRow([""]);
  sheet.addRow([""]);
  addTitle(sheet, "Leaderboard", 14, 5);
  const time = "Total time taken to give the correct answers";
  addHeader(sheet, ["Rank", "Teams", "Correct Questions", "Total Questions", time]);
}

function addLeaderboard(sheet: Worksheet, entries: readonly LeaderboardRow[]) {
  addLeaderboardTitle(sheet);
  for (const entry of entries) {
    const { index, correctAnswer, totalQuestion, answergiventime } = entry.value;
    // This time is in seconds, unlike the answerGivenTime of a single answer, which is in
    // milliseconds. 65 gives "01:05", and 0 gives "00:00" instead of an empty cell.
    addCells(sheet, [index, teamOf(entry), correctAnswer, totalQuestion, getAnswertime(answergiventime)]);
  }
}

function newSheet(workbook: Workbook, columns: number) {
  const sheet = workbook.addWorksheet("Quiz Results");
  // Columns count from 1. The first is wide and the others share one width, which a caller can
  // change afterwards.
  for (let column = 1; column <= columns; column++) sheet.getColumn(column).width = column === 1 ? 40 : 20;
  return sheet;
}

/** Fills a sheet with every group's answer to every question, and the standings. */
export function fillFullQuizSheet(workbook: Workbook, entries: readonly LeaderboardRow[], results: Results) {
  // Two columns for number and question, then two for each group: two groups need six.
  const sheet = newSheet(workbook, 2 + 2 * entries.length);
  /** The cells of all groups, each of which has two columns. */
  const forEach = (cells: (entry: LeaderboardRow) => [string, string]) => entries.flatMap(cells);
  addTitle(sheet, "Quiz Results", 12, 24);
  const names = addCells(sheet, ["Team Name", "", ...forEach((entry) => [teamOf(entry), ""])]);
  entries.forEach((_, index) => {
    // Joins the name over the group's two columns: 3 and 4 for the first group, 5 and 6 for the
    // second. The empty string after each name keeps the second cell's place.
    sheet.mergeCells(names.number, 3 + 2 * index, names.number, 4 + 2 * index);
  });
  addHeader(sheet, ["Sr no.", "Question", ...forEach(() => ["Selected Answer", answerTime])]);
  // Goes through the entries, so the answers stand in the same column order as the names. Groups
  // are matched by position in their lists, which must therefore hold the questions in the same
  // order.
  const answersOf = (index: number) => entries.map(({ key }) => results[key]?.[index]);
  // The first entry's results supply the question texts and the number of rows. Without entries or
  // without its results, no question rows are written.
  const questions = results[entries[0]?.key ?? ""] ?? [];
  for (const [place, { questionText }] of questions.entries()) {
    const answers = answersOf(place);
    // A group with no result at this place still gets two empty cells, or later groups would move
    // to the left.
    const cells = answers.flatMap((answer) => [
      answer?.selectedAnswer ?? "",
      getCorrectAnswertime(answer?.answerGivenTime ?? 0),
    ]);
    const row = addCells(sheet, [place + 1, questionText, ...cells]);
    for (const [index, answer] of answers.entries())
      markAnswer(row, 3 + 2 * index, answer?.selectedAnswer === answer?.correctAnswer);
  }
  addCells(sheet, [total, "", ...forEach((entry) => [scoreOf(entry), ""])]);
  addLeaderboard(sheet, entries);
}

/** Fills a sheet with one group's answers, and the standings. */
export function fillTeamSheet(
  workbook: Workbook,
  entries: readonly LeaderboardRow[],
  team: LeaderboardRow,
  answers: readonly TriviaQuestionResult[],
) {
  const sheet = newSheet(workbook, 6);
  const { totalQuestion, attemptedQuestion, answergiventime, correctAnswer, questionInCorrectAnswer } = team.value;
  addTitle(sheet, "Team Results", 12, 6);
  addHeader(sheet, [
    ...["Team Name", "Total Questions", "Number of Questions attempted"],
    ...["Time taken", "Correct answers", "Incorrect answers"],
  ]);
  // Seconds become milliseconds for the helper, which leaves the cell empty below one second.
  const time = getCorrectAnswertime(answergiventime * 1000);
  addCells(sheet, [teamOf(team), totalQuestion, attemptedQuestion, time, correctAnswer, questionInCorrectAnswer]);
  sheet.addRow([""]);
  addTitle(sheet, "Question wise results", 12, 24);
  const name = addCells(sheet, ["Team Name", "", teamOf(team)]);
  // The name spans columns 3 to 5, above the selected answer, the correct answer and the time.
  sheet.mergeCells(name.number, 3, name.number, 5);
  addHeader(sheet, ["Sr no.", "Question", "Selected Answer", "Correct Answer", answerTime]);
  for (const [index, { questionText, selectedAnswer, correctAnswer, answerGivenTime }] of answers.entries()) {
    const time = getCorrectAnswertime(answerGivenTime);
    const row = addCells(sheet, [index + 1, questionText, selectedAnswer, correctAnswer, time]);
    // Colours the selected answer in column 3. A question left without an answer does not equal
    // the correct letter and is coloured as wrong.
    markAnswer(row, 3, selectedAnswer === correctAnswer);
  }
  addCells(sheet, [total, "", scoreOf(team)]);
  addLeaderboard(sheet, entries);
}

/** Fills a sheet with the answers of people who played alone, and their standings. */
function fillCampusSheet(workbook: Workbook, results: readonly CampusResult[]) {
  // Each result is a question text followed by one answer per player. The first result's answers
  // stand for the players in names, totals and standings; with no results, the fallback leaves an
  // empty list of players. Every question must list the players in the same order, as columns go
  // by position.
  const [, ...players] = results[0] ?? [""];
  const sheet = newSheet(workbook, 2 + 2 * players.length);
  // Replaces the widths from newSheet: here the numbers get the narrow column and the questions
  // the wide one.
  sheet.getColumn(1).width = 20;
  sheet.getColumn(2).width = 40;
  const nameOf = ({ peerName, identifier }: CampusAnswer) => `${peerName} (${identifier || "guest"})`;
  addTitle(sheet, "Quiz Results", 12, 24);
  const names = addCells(sheet, ["Name", "", ...players.flatMap((player) => [nameOf(player), ""])]);
  players.forEach((_, index) => {
    sheet.mergeCells(names.number, 3 + 2 * index, names.number, 4 + 2 * index);
  });
  addHeader(sheet, ["Sr no.", "Question", ...players.flatMap(() => ["Selected Answer", answerTime])]);
  for (const [place, [questionText, ...answers]] of results.entries()) {
    // Keeps milliseconds, so 61234 gives "01:01:234", and times below a second are shown too.
    const cells = answers.flatMap(({ selectedAnswer, time }) => [selectedAnswer, exactTime(time)]);
    const row = addCells(sheet, [place + 1, questionText, ...cells]);
    for (const [index, { isCorrectAnswer }] of answers.entries()) markAnswer(row, 3 + 2 * index, isCorrectAnswer);
  }
  const count = results.length;
  // Scores are read from the first question's answers, whose totalScore counts for the whole game.
  addCells(sheet, [total, "", ...players.flatMap(({ totalScore }) => [`${String(totalScore)}/${String(count)}`, ""])]);
  addLeaderboardTitle(sheet);
  // The rank is just the position in the list. Nothing here sorts, so the players must arrive in
  // order of rank.
  for (const [index, player] of players.entries())
    addCells(sheet, [index + 1, nameOf(player), player.totalScore, count, exactTime(player.totalTime)]);
}

/** Saves a game's results for a spreadsheet program. */
@Service()
export class ResultsExport {
  readonly #export = inject(ExportService);
  readonly #toasts = inject(ToastService);

  async exportFullQuizResults(eventName: string, entries: readonly LeaderboardRow[], results: Results) {
    await this.#save(eventName, (workbook) => {
      fillFullQuizSheet(workbook, entries, results);
    });
  }

  /** Saves one group's results. Does nothing without any. */
  async exportQuizResults(eventName: string, entries: readonly LeaderboardRow[], results: Results, groupId: string) {
    const team = entries.find(({ key }) => key === groupId);
    const answers = results[groupId];
    if (!team || !answers) return;
    await this.#save(eventName, (workbook) => {
      fillTeamSheet(workbook, entries, team, answers);
    });
  }

  /** Saves the results of a game that everybody played alone. */
  async exportCampusTriviaResult(eventName: string, fetch: () => Promise<readonly CampusResult[]>) {
    // Fetches inside the callback, so a failed request is reported like any other failure, and a
    // new try fetches again.
    await this.#save(eventName, async (workbook) => {
      fillCampusSheet(workbook, await fetch());
    });
  }

  async #save(eventName: string, write: (workbook: Workbook) => void | Promise<void>) {
    try {
      // Each try starts with a new workbook, so rows from a failed one are not written twice.
      const workbook = new (await this.#export.loadSpreadsheetLibrary()).Workbook();
      // Awaiting also works for the callbacks that return nothing, and holds the download back
      // until an asynchronous one has filled the sheet.
      await write(workbook);
      const date = formatInstant(Date.now(), "MMM dd, yyyy hh:mm a");
      await this.#export.download(workbook, `${eventName}_Trivia_QuizResult_${date}`);
    } catch (error) {
      const reason = reasonOf(error, "The results could not be downloaded");
      // The error ends here, so a caller's promise resolves even when nothing was saved. Pressing
      // the message runs the same callback with the data it already holds.
      this.#toasts.tellAbsent(`${asSentence(reason)} Press to try again.`, () => void this.#save(eventName, write));
    }
  }
}
