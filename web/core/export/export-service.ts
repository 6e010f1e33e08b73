import { inject, Service } from "@angular/core";
import type { Workbook } from "@cj-tech-master/excelts";
import { reasonOf } from "../rest/remote.ts";
import { ToastKind, ToastService } from "../toasts/toast-service.ts";
import { download } from "./download.ts";
import { fillEmptyCells, questionColumns, type QuestionRow, styleQuestionHeader } from "./question-bank.ts";

/** Marks the cells that a question bank's template leaves to fill in. */
export const templateKind = "template";

/** Writes .xlsx files. The library for it is large, so it loads when it is first needed. */
@Service()
export class ExportService {
  readonly #toast = inject(ToastService);
  #library: Promise<typeof import("@cj-tech-master/excelts")> | null = null;

  get isScriptLoaded() {
    return this.#library !== null;
  }

  /** Loads the library: `new (await loadSpreadsheetLibrary()).Workbook()`. */
  loadSpreadsheetLibrary() {
    this.#library ??= import("@cj-tech-master/excelts").catch((error: unknown) => {
      this.#library = null;
      throw error;
    });
    return this.#library;
  }

  /** A row for each question of a bank; undefined without any. */
  setData(questions: readonly Partial<QuestionRow>[]): QuestionRow[] | undefined {
    if (questions.length === 0) return undefined;
    const keys = questionColumns.map(({ key }) => key);
    return questions.map(
      (question) => Object.fromEntries(keys.map((key) => [key, question[key] ?? ""])) as unknown as QuestionRow,
    );
  }

  /** Downloads a workbook with one sheet, or two with `help`. Tells the user if that fails. */
  async generateExcel(
    rows: readonly object[],
    sheetName: string,
    headers: readonly string[],
    kind = "",
    fileName = sheetName,
    help: readonly string[][] = [],
  ) {
    try {
      const { Workbook } = await this.loadSpreadsheetLibrary();
      const workbook = new Workbook();
      const sheet = workbook.addWorksheet(sheetName, { properties: { tabColor: { argb: "FFFC0000" } } });
      const isQuestionBank = sheetName === "questionbank";
      const header = sheet.addRow(isQuestionBank ? questionColumns.map((column) => column.header) : [...headers]);
      header.font = { bold: true, size: 11 };
      if (isQuestionBank) styleQuestionHeader(header);
      for (const record of rows) {
        const row = sheet.addRow(Object.values(record));
        if (kind === templateKind) fillEmptyCells(row);
      }
      for (let column = 1; column < 50; column++) sheet.getColumn(column).width = 20;
      if (help.length) {
        const sheet = workbook.addWorksheet("Help");
        for (const line of help) sheet.addRow(line);
        sheet.getColumn(1).width = 35;
        sheet.getColumn(2).width = 80;
      }
      await this.download(workbook, fileName);
    } catch (error) {
      this.#toast.toast(reasonOf(error, "The spreadsheet could not be made. Try again."), ToastKind.Danger);
    }
  }

  /** Downloads a workbook as "<name>.xlsx". */
  async download(workbook: Workbook, name: string) {
    const bytes = new Uint8Array(await workbook.xlsx.writeBuffer());
    const type = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet;charset=UTF-8";
    download(new Blob([bytes], { type }), `${name}.xlsx`);
  }
}
