import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { WebinarService } from "../webinar-service.ts";
import { NotesFile } from "./notes-file.ts";

/** On the closing screen: my notes are still there to be saved. */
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
        (click)="file.save(notes.text, notes.eventName)"
      >
        <mat-icon>edit_note</mat-icon>Save my notes
      </button>
    }
  `,
})
export class NotesLeft {
  readonly webinar = inject(WebinarService);
  readonly file = inject(NotesFile);
}
