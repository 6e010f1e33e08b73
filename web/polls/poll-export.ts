import { inject, Service } from "@angular/core";
import type { Workbook } from "@cj-tech-master/excelts";
import { isPrivate, lettersOf, optionKey, type PollQuestionBank } from "../../protocol/poll-record.ts";
import type { PollResults } from "../../protocol/room/polls.ts";
import { formatInstant } from "../core/dates/format.ts";
import { ExportService } from "../core/export/export-service.ts";
import { markHeader } from "../core/export/header-row.ts";
import { voterNames } from "./poll-results.ts";

const fewestRows = 20;

/** An ended poll with its votes. */
export interface CountedPoll {
  poll: PollQuestionBank;
  results: PollResults;
}

/** Fills one sheet: the poll, and under each of its options the people who chose it. */
function fillPollSheet(workbook: Workbook, { poll, results }: CountedPoll, index: number) {
  const sheet = workbook.addWorksheet(index ? `Poll Results ${String(index + 1)}` : "Poll Results");
  const letters = lettersOf(poll);
  markHeader(
    sheet.addRow(["Poll ID", "Question", ...letters.map((letter) => `Option ${letter}`), "Event ID", "Poll Type"]),
  );
  const options = letters.map((letter) => poll[optionKey(letter)] ?? "");
  const type = isPrivate(poll) ? "Private" : "Public";
  sheet.addRow([poll.pollId ?? "", poll.questionText, ...options, poll.eventId ?? "", type]);

  // Moves the title over the middle of the options, with spaces for up to six of them.
  const title = sheet.addRow([" ".repeat(15 * Math.min(letters.length, 6)) + "Voters of each option"]);
  title.font = { bold: true, size: 12 };
  title.getCell(1).fill = { type: "pattern", pattern: "solid", fgColor: { argb: "FFD9D2FF" } };
  sheet.mergeCells("A3:X3");

  const voters = letters.map((letter) => voterNames(results, letter));
  const rows = Math.max(fewestRows, ...voters.map((names) => names.length));
  for (let row = 0; row < rows; row++) sheet.addRow(["", "", ...voters.map((names) => names[row] ?? "")]);
  for (let column = 1; column <= letters.length + 4; column++) sheet.getColumn(column).width = 24;
}

/** Who voted for what, as a file for a spreadsheet program. */
@Service()
export class PollExport {
  readonly #export = inject(ExportService);

  writePollResultsWorkbook(eventName: string, poll: PollQuestionBank, results: PollResults) {
    return this.writeAll(eventName, [{ poll, results }]);
  }

  /** Writes several polls into one file, with a sheet for each. */
  async writeAll(eventName: string, polls: readonly CountedPoll[]) {
    const workbook = new (await this.#export.loadSpreadsheetLibrary()).Workbook();
    polls.forEach((poll, index) => fillPollSheet(workbook, poll, index));
    await this.#export.download(workbook, `${eventName} poll ${formatInstant(Date.now(), "MMM dd, yyyy hh:mm a")}`);
  }
}
