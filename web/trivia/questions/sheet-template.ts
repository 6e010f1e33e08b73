/*
 * Builds mostRows blank rows with an empty text for each key in questionColumns, and hands them to
 * ExportService together with the help lines. The import in sheet-rows.ts takes its columns from
 * the same list, so a column added there reaches both sides.
 */
import { inject, Service } from "@angular/core";
import { ExportService, templateKind } from "../../core/export/export-service.ts";
import { questionColumns } from "../../core/export/question-bank.ts";
import { mostRows } from "../../../protocol/question-sheet.ts";

/** An explanation of each column, on a sheet of its own. */
const help = [
  ["Question", "Up to 600 letters"],
  ["Question Image, Option A Image …", "The web address of a JPG, PNG, WebP or BMP picture, if you want one"],
  ["Question Video", "The web address of an MP4 or WebM video, or of a stream (.m3u8)"],
  ["Start Time, End Time", "The part of the video to show, such as 00:00:10 and 00:01:00: a minute at most"],
  ["Option A to Option D", "Up to 200 letters. A and B are needed"],
  ["Correct Option", "A, B, C or D"],
  ["Time", "To answer: 30 Sec, 2 Min, 1 Min 30 Sec"],
];

/** An empty spreadsheet that the import reads without further choices. */
@Service()
export class SheetTemplate {
  readonly #export = inject(ExportService);

  downloadExcelTemplate() {
    const blank = Object.fromEntries(questionColumns.map(({ key }) => [key, ""]));
    // Every row is the same object, so writing to one of them would change them all.
    const rows = Array.from({ length: mostRows }, () => blank);
    return this.#export.generateExcel(rows, "questionbank", [], templateKind, "Trivia_Template", help);
  }
}
