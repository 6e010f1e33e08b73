/*
 * Offers a save button while notes of an event already left are held, and adds a loss to the page
 * for as long as those same notes aren't in a file.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { addLoss } from "../../core/losses.ts";
import { WebinarService } from "../webinar-service.ts";
import { NotesFile } from "./notes-file.ts";

/** Offers my notes once more on the closing screen. */
@Component({
  selector: "notes-left",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @if (webinar.notesLeft; as notes) {
      <button
        matButton="tonal"
        [disabled]="file.isBusy"
        [attr.aria-busy]="file.isBusy"
        (click)="file.save(notes.takeNotesText, notes.eventName)"
      >
        <mat-icon>edit_note</mat-icon>Save my notes
      </button>
    }
  `,
})
export class NotesLeft {
  readonly webinar = inject(WebinarService);
  readonly file = inject(NotesFile);

  constructor() {
    // Looks the notes up at each call, as notesLeft can be filled or dropped after construction;
    // without any, isMissing gets empty text.
    const isMissed = () => this.file.isMissing(this.webinar.notesLeft?.takeNotesText ?? "");
    addLoss({ text: () => (isMissed() ? "Your notes aren't saved yet." : null), asks: ["page"] });
  }
}
