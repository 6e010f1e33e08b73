/*
 * Connects the template of the spreadsheet import with SheetImport, which holds the file, the
 * column matches and the judged rows. A chosen file is handed over there, and labels, counts and
 * downloads are read back from it, so this component keeps no progress of its own.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatOption, MatSelect } from "@angular/material/select";
import type { KeptImportLog } from "../../../protocol/question-sheet.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { questionColumns } from "../../core/export/question-bank.ts";
import { Named } from "../../core/look/named.ts";
import { SheetImport } from "./sheet-import.ts";

/** Makes questions of a spreadsheet, in three steps: choose it, match its columns, and look at its rows. */
@Component({
  selector: "import-excel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatFormField, MatIcon, MatIconButton, MatLabel, MatOption, MatSelect, Named],
  templateUrl: "./import-excel.html",
  styleUrl: "./import-excel.css",
})
export class ImportExcel {
  readonly sheet = inject(SheetImport);
  readonly columns = questionColumns;
  readonly steps = ["Select File", "Match Columns", "Uploaded File Analysis"];

  choose(input: HTMLInputElement) {
    // Must be read before the input is cleared, since clearing also empties its list of files. A
    // cancelled choice gives no file and is ignored below.
    const [file] = input.files ?? [];
    input.value = ""; // so that the same file can be chosen again
    if (file) this.sheet.choose(file);
  }

  /** Whether another field has this column. */
  isTaken(column: number) {
    // Looks at the columns of all fields, including the one that asks.
    return Object.values(this.sheet.columns).includes(column);
  }

  dayOf = ({ uploadedAt }: KeptImportLog) => formatInstant(uploadedAt, "d MMM yyyy");

  /** "14 May 2026 · 12 questions, 2 invalid" */
  wordsOf(report: KeptImportLog) {
    const { totalData, inValidData, duplicateData } = report;
    // A count of 0 stays 0 in the list and is filtered out below. With 12 questions, 2 invalid and
    // 0 duplicate, the result is "12 questions, 2 invalid".
    const parts = [
      `${String(totalData)} question${totalData === 1 ? "" : "s"}`,
      inValidData && `${String(inValidData)} invalid`,
      duplicateData && `${String(duplicateData)} duplicate`,
    ];
    return `${this.dayOf(report)} · ${parts.filter(Boolean).join(", ")}`;
  }

  /**
   * Built anew on every read, so the counts follow the sheet. The downloads are passed as bare
   * functions and must work without the sheet as their receiver; the total has none.
   */
  get tiles() {
    const { rows, valid, invalid, duplicate } = this.sheet;
    return [
      { count: rows.length, caption: "Total Questions", look: "", download: null },
      { count: valid.length, caption: "Valid Questions", look: "good", download: this.sheet.downloadValid },
      { count: invalid.length, caption: "Invalid Questions", look: "bad", download: this.sheet.downloadInvalid },
      {
        count: duplicate.length,
        caption: "Duplicate Questions",
        look: "twice",
        download: this.sheet.downloadDuplicate,
      },
    ];
  }
}
