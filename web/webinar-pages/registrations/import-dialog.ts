/*
 * Turns pasted text or a chosen file into rows, lets the host mend them, and sends those that fit.
 * Text flows through `parseImportText` into `#show`, which judges the rows and derives the counts
 * and the rows to send, so a change to the rows has to pass through it. Mending runs the other
 * way: the rows change first and the text is written from them. `confirmImport` sends `sentRows`
 * and closes the dialog after an answer, or keeps it open with the list if the call fails.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject, viewChild } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { mostImported } from "../../../protocol/rest/registration-calls.ts";
import { askBeforeReload } from "../../core/losses.ts";
import { download } from "../../core/export/download.ts";
import { LongList } from "../../core/long-list.ts";
import { Named } from "../../core/look/named.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { textOf } from "../../core/text-file.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { type ImportRow, judgedRows, parseImportText, textOfRows } from "./import-rows.ts";

interface ImportData {
  eventId: number;
  pageTitle: string;
  ticketCount: number | null;
  /**
   * Null sets no limit of its own; `most` then falls back to `mostImported`.
   */
  remainingSlots: number | null;
  /** Addresses that have a place. */
  known: ReadonlySet<string>;
}

/**
 * In pixels. `showRow` multiplies by it, so scrolling lands on the right row only while rows are
 * drawn this high.
 */
const rowHeight = 52;
const mostReasons = 3;

/** Brings people into a webinar from a list, pasted or saved by a spreadsheet. Closes with whether anybody came in. */
@Component({
  selector: "import-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    FormsModule,
    LongList,
    MatButton,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    Named,
  ],
  templateUrl: "./import-dialog.html",
  styleUrl: "./import-dialog.css",
})
export class ImportDialog {
  readonly data = inject<ImportData>(MAT_DIALOG_DATA);
  readonly #dialog = inject<MatDialogRef<ImportDialog, boolean>>(MatDialogRef);
  readonly #remote = inject(WebinarRemote);
  readonly #toast = inject(ToastService);
  readonly textarea = viewChild.required<ElementRef<HTMLTextAreaElement>>("text");
  /**
   * Not required, unlike the textarea, so `showRow` has to cope without a list.
   */
  readonly previewList = viewChild<ElementRef<HTMLElement>>("preview");
  readonly rowHeight = rowHeight;
  importText = "";
  parsedImportRows: ImportRow[] = [];
  /** The place of the first row that can't be sent, or -1. */
  invalidAt = -1;
  /** The rows that will be sent. */
  sentRows: readonly ImportRow[] = [];
  /**
   * Counts valid rows beyond the limit too, so it can exceed the length of `sentRows`.
   */
  validCount = 0;
  activeRowIndex = -1;
  uploadedFileName = "";
  isDragOver = false;
  isSaving = false;
  problem = "";

  constructor() {
    // Passed as a function, so that the rows are counted when the question arises and not now,
    // while there are none.
    askBeforeReload(() => this.parsedImportRows.length > 0);
  }

  get most() {
    // With 3 slots left this is 3, if `mostImported` is no smaller. With 0 left, `takeFile`
    // refuses files and `sentRows` stays empty.
    return Math.min(this.data.remainingSlots ?? Infinity, mostImported);
  }
  get invalidCount() {
    return this.parsedImportRows.length - this.validCount;
  }
  get skippedCount() {
    // Of 10 rows with 8 valid and a limit of 5, `invalidCount` is 2 and this is 3.
    return this.validCount - this.sentRows.length;
  }

  parseImportText() {
    this.#show(parseImportText(this.importText));
  }

  #show(written: ImportRow[]) {
    // Judges the whole list afresh, since removing or mending one row can settle or cause a
    // duplicate elsewhere.
    const rows = judgedRows(written, this.data.known);
    const valid = rows.filter((row) => row.problem === null);
    this.invalidAt = rows.findIndex((row) => row.problem !== null);
    this.parsedImportRows = rows;
    this.validCount = valid.length;
    // The limit favours the rows that stand first. The slice holds the same objects as
    // `parsedImportRows`, on which `stateOf` relies.
    this.sentRows = valid.slice(0, this.most);
    // Keeps the marked row inside a list that has become shorter; an empty list gives -1.
    this.activeRowIndex = Math.min(this.activeRowIndex, rows.length - 1);
  }

  /**
   * Compares by identity, so it needs a row from the current `parsedImportRows`; a copy of a valid
   * row would read "Skip".
   */
  stateOf = (row: ImportRow) => row.problem ?? (this.sentRows.includes(row) ? "Valid" : "Skip");

  changeRow(place: number, fields: Partial<ImportRow>) {
    const rows = this.parsedImportRows.map((row, index) => {
      const changed = index === place ? { ...row, ...fields } : row;
      // `textOfRows` writes each row on a line of its own, so line and index are the same from
      // here on. The `id` stays as it was.
      return { ...changed, line: index };
    });
    this.#rewrite(rows);
  }

  removeImportRow(place: number) {
    this.#rewrite(this.parsedImportRows.toSpliced(place, 1).map((row, line) => ({ ...row, line })));
  }

  #rewrite(rows: ImportRow[]) {
    // The rows are shown directly and not parsed again, as parsing would give them new ids from
    // their lines.
    this.importText = textOfRows(rows);
    this.#show(rows);
  }

  /** Scrolls the text to the line of a row that is being mended. */
  onPreviewRowFocus(place: number) {
    this.activeRowIndex = place;
    const text = this.textarea().nativeElement;
    const lines = this.importText.split("\n").length;
    text.scrollTop = (text.scrollHeight * (this.parsedImportRows[place]?.line ?? 0)) / lines - text.clientHeight / 2;
  }

  /** Scrolls the list to the row of the line with the caret. */
  onTextareaCursorChange() {
    const { value, selectionStart } = this.textarea().nativeElement;
    // The line breaks before the caret give its line, counted from 0.
    const line = value.slice(0, selectionStart).split("\n").length - 1;
    // Quoted cells may span lines and empty lines have no row, so the last row that starts at or
    // above the caret is taken. Above the first row, as on a head, this is -1 and the list doesn't
    // scroll.
    this.showRow(this.parsedImportRows.findLastIndex((row) => row.line <= line));
  }

  showRow(place: number) {
    this.activeRowIndex = place;
    const list = this.previewList()?.nativeElement;
    if (list && place >= 0) list.scrollTop = place * rowHeight - list.clientHeight / 2;
  }

  drop(event: DragEvent) {
    // Without this the browser would open the dropped file in place of the page.
    event.preventDefault();
    this.isDragOver = false;
    void this.takeFile(event.dataTransfer?.files[0]);
  }

  async takeFile(file: File | undefined) {
    if (!file || this.most === 0) return;
    this.problem = "";
    if (!/\.(csv|txt)$/i.test(file.name)) {
      this.problem = "Invalid file type. Please upload a .csv or .txt file.";
      return;
    }
    try {
      // Assigned after the reading has succeeded, so a file that can't be read leaves the earlier
      // list alone.
      this.importText = await textOf(file);
      this.uploadedFileName = file.name;
      this.parseImportText();
    } catch {
      this.problem = `${file.name} could not be read. Save it once more, then choose it again`;
    }
  }

  downloadTemplate(kind: "csv" | "txt") {
    // The head is one that the parser recognises, so a filled-in template reads back without a row
    // for it.
    const text = "Name,Email\nMaya Lindqvist,maya@example.com\nTom Berg,tom@example.com";
    download(new Blob([text], { type: "text/plain;charset=utf-8;" }), `attendees-template.${kind}`);
  }

  async confirmImport() {
    // A second click during the call would otherwise send the same people again.
    if (this.isSaving || !this.sentRows.length) return;
    this.isSaving = true;
    this.problem = "";
    // Taken before the wait, so that it belongs to the rows being sent.
    const skipped = this.skippedCount;
    try {
      const people = this.sentRows.map(({ name, email }) => ({ name: name.trim(), email: email.trim() }));
      const { successCount, failedCount, errors } = await this.#remote.importAttendees(this.data.eventId, people);
      const parts = [
        `${String(successCount)} added`,
        failedCount ? `${String(failedCount)} failed` : "",
        skipped ? `${String(skipped)} skipped (limit)` : "",
      ].filter(Boolean);
      const reasons = errors.slice(0, mostReasons).map(({ email, reason }) => `${escapeMarkup(email)}: ${reason}`);
      // Five errors give three reasons and "and 2 more".
      if (errors.length > mostReasons) reasons.push(`and ${String(errors.length - mostReasons)} more`);
      const text = [`Import complete: ${parts.join(", ")}`, ...reasons].join("<br>"); // one, as a second would cover it
      this.#toast.toast(text, successCount ? ToastKind.Success : ToastKind.Warning, reasons.length ? 10_000 : 6000);
      // Closes even if nobody could be added; the caller then gets false.
      this.#dialog.close(successCount > 0);
    } catch (error) {
      this.problem = reasonOf(error, "Import failed. Your list is still here: check your connection, then try again");
    }
    // Reached after success and failure alike, as the error is caught above. It lifts the `inert`
    // state, without which the list couldn't be sent again.
    this.isSaving = false;
  }
}
