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

/** My own notes, which leave this page only as a file. */
@Service()
export class NotesState {
  readonly #dialog = inject(MatDialog);
  displayNotes = false;
  /** Whether I have opened the notes, and not a reload: then the editor takes the focus. */
  areNotesWanted = false;
  /** The notes as HTML that looks as in the editor, for the PDF. */
  takeNotesText = "";
  /** The notes for the editor, whose HTML would lose tabs, indentation and double spaces. */
  takeNotesContents: NotesContents = [];
  /** The notes of the event I have left, to be saved or to go on with in the same event. */
  notesLeft: LeftNotes | null = null;

  takeNoteDialog() {
    this.areNotesWanted = this.displayNotes = !this.displayNotes;
  }

  /** Deletes the notes after a question. Resolves with whether they are gone. */
  async clearTakeNotes() {
    const isMeant = await saysYes(this.#dialog, DeleteConfirmationDialog, { name: "webinarTakeNotes" });
    if (isMeant) this.takeNotesText = "";
    return isMeant;
  }
}
