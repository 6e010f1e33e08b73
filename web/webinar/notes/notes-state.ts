import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import type { Visit } from "../../room/client/session.ts";

/** What was written, piece by piece, and how it looks. */
export type NotesContents = { insert?: string | Record<string, unknown>; attributes?: Record<string, unknown> }[];

/** What somebody had written when they left an event. */
export interface LeftNotes extends Visit {
  eventName: string;
  takeNotesText: string;
  takeNotesContents: NotesContents;
  displayNotes: boolean;
}

/** Notes of one's own: they leave this page only as a file. */
@Service()
export class NotesState {
  readonly #dialog = inject(MatDialog);
  displayNotes = false;
  /** Their writer has opened them, not a reload: they take the keyboard. */
  areNotesWanted = false;
  /** As the editor shows it: HTML, for the PDF. */
  takeNotesText = "";
  /** The same for the editor, which reads HTML without tabs, indentation and double spaces. */
  takeNotesContents: NotesContents = [];
  /** For who wants to keep them, or joins the same event again. */
  notesLeft: LeftNotes | null = null;

  takeNoteDialog() {
    this.areNotesWanted = this.displayNotes = !this.displayNotes;
  }

  /** Asks first. Resolves with whether they are gone. */
  async clearTakeNotes() {
    const isMeant = await saysYes(this.#dialog, DeleteConfirmationDialog, { name: "webinarTakeNotes" });
    if (isMeant) this.takeNotesText = "";
    return isMeant;
  }
}
