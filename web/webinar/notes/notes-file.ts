/*
 * Lays notes out as a PDF, downloads it and remembers the text, so that later edits can be told
 * from what was saved. A failure is logged and shown, and save then resolves with false instead of
 * rejecting.
 */
import { inject, Service } from "@angular/core";
import { formatInstant } from "../../core/dates/format.ts";
import { download } from "../../core/export/download.ts";
import { makePdf } from "../../core/export/pdf.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";

/** Saves notes as a PDF. */
@Service()
export class NotesFile {
  readonly #toast = inject(ToastService);
  isBusy = false;
  #saved = "";

  /** Whether the notes have changed since they were saved. */
  isMissing(text: string) {
    return text !== "" && text !== this.#saved;
  }

  /** Resolves with whether the notes are saved. */
  async save(text: string, eventName: string) {
    this.isBusy = true;
    try {
      // Loaded only when notes are saved, and inside the try, so a failed load counts as a failed
      // save.
      const { notesContent } = await import("./notes-content.ts");
      const { pdf } = await makePdf({ content: notesContent(text), pageSize: "A4", pageMargins: [48, 48, 48, 48] });
      download(pdf, `${eventName}_TakeNotes_${formatInstant(Date.now(), "MMM dd, yyyy hh:mm a")}.pdf`);
      // Set after the download call, so a failed try leaves the notes marked as unsaved.
      this.#saved = text;
      return true;
    } catch (error) {
      console.error("notes:", error);
      this.#toast.toast("Your notes could not be saved. Try again.", ToastKind.Danger, 5000);
      return false;
    } finally {
      this.isBusy = false;
    }
  }
}
