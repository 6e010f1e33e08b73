import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import {
  answerTimeOf,
  answerTimeText,
  type JudgedRow,
  type KeptImportLog,
  mostRows,
  type SheetField,
} from "../../../protocol/question-sheet.ts";
import { openConfirm } from "../../core/dialogs/asks.ts";
import type { ConfirmData } from "../../core/dialogs/confirm.ts";
import { type NamedConfirmData, NamedConfirmDialogComponent } from "../../core/dialogs/named-confirm-dialog.ts";
import { answerTo, saysYes } from "../../core/dialogs/says-yes.ts";
import { ExportService } from "../../core/export/export-service.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { TriviaDialogComponent, type TriviaDialogData } from "../dialogs/trivia-dialog.ts";
import { triviaMessages } from "../dialogs/trivia-texts.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { TriviaPanelState } from "../panel/panel-state.ts";
import { QuestionEditor } from "./question-editor.ts";
import { type Columns, columnsOf, isTemplate, neededFields, rowsOf } from "./sheet-rows.ts";

/** The most rows that are read of a long sheet. */
const mostRead = 1000;

class Import {
  /** 1: the file, 2: its columns, 3: what the platform makes of its rows. */
  step: 1 | 2 | 3 = 1;
  file: File | null = null;
  /** Why the file can't be used, or empty. */
  problem = "";
  headers: string[] = [];
  cells: (string | null)[][] = [];
  columns: Columns = columnsOf([]);
  /** Whether missing columns are marked, as the choice was confirmed once. */
  submitted = false;
  rows: JudgedRow[] = [];
  /** The report of an earlier file whose rows are shown, or null. */
  report: KeptImportLog | null = null;
}

/** Fills an event's questions from a spreadsheet. */
@Service()
export class SheetImport extends Import {
  readonly #panel = inject(TriviaPanelState);
  readonly #editor = inject(QuestionEditor);
  readonly #remote = inject(QuestionBankRemote);
  readonly #export = inject(ExportService);
  readonly #dialog = inject(MatDialog);
  readonly #toasts = inject(ToastService);
  /** What is being waited for, or empty. */
  busy: "" | "reading" | "checking" | "uploading" = "";
  /** Reports of my files for this event, the last one first. */
  LogsData: KeptImportLog[] = [];
  #eventNumber = "";

  get valid() {
    return this.rows.filter(({ validRow, duplicateRow }) => validRow && !duplicateRow);
  }

  get invalid() {
    return this.rows.filter(({ validRow }) => !validRow);
  }

  get duplicate() {
    return this.rows.filter(({ duplicateRow }) => duplicateRow);
  }

  /** Opens the import. If there are questions already, it asks first, and offers to show them. */
  async updateImportExcelPanel() {
    await this.#editor.getAllQuestion();
    const count = this.#editor.questionsBank?.length ?? 0;
    const question: NamedConfirmData = { name: "questionsUploaded", count };
    const id = "questions-uploaded";
    if (count && this.#dialog.getDialogById(id)) return;
    const answer = count ? await answerTo(this.#dialog, NamedConfirmDialogComponent, question, { id }) : "yes";
    if (answer === "no") this.#editor.tabClick(1);
    if (answer !== "yes") return;
    if (this.#eventNumber !== this.#editor.eventNumber) this.#startOver();
    this.#panel.TS_showpanel = "exportquestion";
    await this.FileHistory();
  }

  /** Forgets what was read, as this is another event. */
  #startOver() {
    this.#eventNumber = this.#editor.eventNumber;
    Object.assign(this, new Import(), { LogsData: [] });
  }

  /** Loads the reports. If that fails, the list stays. */
  async FileHistory() {
    const reply = await this.#remote.getuploadexceldetails().catch(() => null);
    if (reply) this.LogsData = reply.logs.filter(({ eventId }) => eventId === this.#editor.eventNumber);
  }

  /** Shows the rows of an earlier file again. */
  async openReport(report: KeptImportLog) {
    if (this.busy) return;
    this.busy = "reading";
    this.problem = "";
    try {
      const { questionBank: rows } = await this.#remote.getuploadexcelquestions(report.eventId, report.uploadId);
      Object.assign(this, new Import(), { step: 3, rows, report });
    } catch (error) {
      this.problem = reasonOf(error, "The report could not be loaded. Try again.");
    } finally {
      this.busy = "";
    }
  }

  choose(file: File) {
    Object.assign(this, new Import(), { file });
  }

  /** Reads the file. With one from the template, the columns needn't be chosen. */
  async uploadExcel() {
    const { file } = this;
    if (!file || this.busy) return;
    this.busy = "reading";
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))); // the page is drawn first
    try {
      this.problem = await this.#read(file);
    } catch (error) {
      const isLong = error instanceof Error && error.name === "MaxItemsExceededError";
      this.problem = isLong ? triviaMessages.max : "This file can't be read as a spreadsheet. Save it again as .xlsx.";
    } finally {
      this.busy = "";
    }
    if (this.problem) return;
    this.step = 2;
    if (isTemplate(this.headers)) await this.onSubmit();
  }

  /** Whether any field's column is missing. */
  isMissing(field: SheetField) {
    return neededFields.includes(field) && this.columns[field] < 0;
  }

  /** Sends the rows to the platform, which checks each. */
  async onSubmit() {
    this.submitted = true;
    if (neededFields.some((field) => this.isMissing(field)) || this.busy) return;
    this.busy = "checking";
    this.problem = "";
    try {
      const rows = rowsOf(this.cells, this.columns, this.#editor.eventNumber);
      this.rows = (await this.#remote.validatequestion(rows)).questionBank;
      this.step = 3;
      void this.#keepReport();
    } catch (error) {
      this.problem = reasonOf(error, "The questions could not be checked. Try again.");
    } finally {
      this.busy = "";
    }
  }

  /** Keeps a report. If that fails, the questions can still be used. */
  async #keepReport() {
    const { rows, valid, invalid, duplicate } = this;
    const counts = { validData: valid.length, inValidData: invalid.length, duplicateData: duplicate.length };
    const log = { fileName: (this.file?.name ?? "").slice(-255), ...counts, totalData: rows.length };
    await this.#remote.importvalidquestion(rows, log).catch(() => null);
    await this.FileHistory();
  }

  async onUploadValidQuestion() {
    this.busy = "uploading";
    this.problem = "";
    try {
      const rows = this.valid.map(({ validRow: _, duplicateRow: __, problem: ___, time, ...row }) => ({
        ...row,
        time: typeof time === "string" ? answerTimeOf(time) : time,
      }));
      const { missing } = await this.#remote.importquestion(rows);
      this.#toasts.toast(triviaMessages.Imported, ToastKind.Success);
      const isOpen = this.#panel.TS_showpanel === "exportquestion";
      this.leave();
      if (isOpen) this.#editor.tabClick(1);
      if (missing.length) this.#tellMissing(missing);
    } catch (error) {
      this.problem = reasonOf(error, "The questions could not be uploaded. Try again.");
    } finally {
      this.busy = "";
    }
  }

  /** Returns to the first step. */
  onCancelUploading() {
    Object.assign(this, new Import());
  }

  async backtoMainMenu() {
    const data: TriviaDialogData = { status: "Import Excel" };
    if (!this.file || (await saysYes(this.#dialog, TriviaDialogComponent, data))) this.leave();
  }

  leave() {
    this.onCancelUploading();
    if (this.#panel.TS_showpanel === "exportquestion") this.#panel.TS_showpanel = "mainpanel";
  }

  downloadValid = () => this.#save(this.valid, "Valid questions");
  downloadInvalid = () => this.#save(this.invalid, "Invalid questions");
  downloadDuplicate = () => this.#save(this.duplicate, "Duplicate questions");

  /** Reads a file. Resolves with why it can't be used, or empty. */
  async #read(file: File) {
    if (!file.name.toLowerCase().endsWith(".xlsx")) return "Choose an Excel file, whose name ends in .xlsx.";
    const { Workbook } = await this.#export.loadSpreadsheetLibrary();
    const workbook = new Workbook();
    await workbook.xlsx.load(await file.arrayBuffer(), { maxRows: mostRead });
    const [headers = [], ...cells] = (workbook.worksheets[0]?.toJSON({ header: 1, raw: false, defaultValue: null }) ??
      []) as (string | null)[][];
    const count = rowsOf(cells, columnsOf([]), "").length;
    if (!count) return triviaMessages.null;
    if (count > mostRows) return triviaMessages.max;
    this.headers = headers.map((header) => header ?? "");
    this.cells = cells;
    this.columns = columnsOf(this.headers);
    return "";
  }

  async #save(rows: readonly JudgedRow[], name: string) {
    const inWords = rows.map(({ time, ...row }) => ({
      ...(Object.fromEntries(Object.entries(row).map(([field, cell]) => [field, cell ?? ""])) as object),
      time: typeof time === "number" ? answerTimeText(time) : (time ?? ""),
    }));
    await this.#export.generateExcel(this.#export.setData(inWords) ?? [], "questionbank", [], "", name);
  }

  #tellMissing(missing: readonly string[]) {
    const data: ConfirmData = {
      headerMessage: "Some pictures are missing",
      descriptionMessage: ["Your questions are there, without these:", ...missing.map(escapeMarkup)].join("<br>"),
      okayOptionMessage: "Okay",
    };
    openConfirm(this.#dialog, data);
  }
}
