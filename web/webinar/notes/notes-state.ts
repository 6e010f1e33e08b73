import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";

/** Notes of one's own: they leave this page only as a file. */
@Service()
export class NotesState {
  readonly #dialog = inject(MatDialog);
  displayNotes = false;
  /** As the editor writes it: HTML. */
  takeNotesText = "";
  /** Of the webinar that is over, for who wants to keep them. */
  notesLeft: { text: string; eventName: string } | null = null;

  takeNoteDialog() {
    this.displayNotes = !this.displayNotes;
  }

  /** Asks first. Resolves with whether they are gone. */
  async clearTakeNotes() {
    const isMeant = await saysYes(this.#dialog, DeleteConfirmationDialog, { name: "webinarTakeNotes" });
    if (isMeant) this.takeNotesText = "";
    return isMeant;
  }
}
