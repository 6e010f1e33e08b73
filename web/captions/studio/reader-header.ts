/*
 * Shows the name and note of what is open and passes clicks on its rename and delete buttons to
 * the parent, without changing a record itself. Only the back button acts directly, through the
 * shared studio service.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../core/look/named.ts";
import { TranscriptStudioService } from "./transcript-studio.ts";

/** The header above an open transcript or summary. */
@Component({
  selector: "reader-header",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named],
  template: `
    <button matIconButton class="vimo-small" named="Back to Library" (click)="studio.closeReader()">
      <mat-icon>arrow_back</mat-icon>
    </button>
    <div class="grow">
      <h3 class="cut" [title]="name">{{ name }}</h3>
      <p class="cut muted">{{ note }}</p>
    </div>
    <button matIconButton class="vimo-small" [named]="'Rename ' + kind" (click)="rename.emit()">
      <mat-icon>edit</mat-icon>
    </button>
    <button matIconButton class="vimo-small" [named]="'Delete ' + kind" (click)="remove.emit()">
      <mat-icon>delete</mat-icon>
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-1);
      padding: var(--vimo-space-3) var(--vimo-space-3) 0 var(--vimo-space-2);
    }
    h3 {
      font: var(--mat-sys-title-medium);
    }
    p {
      font: var(--mat-sys-body-small);
    }
  `,
})
export class ReaderHeader {
  readonly studio = inject(TranscriptStudioService);
  /**
   * Ends the labels of the two buttons, as in "Rename summary". The initial value only satisfies
   * the type, because a required input has to be bound by the parent.
   */
  @Input({ required: true }) kind: "transcript" | "summary" = "transcript";
  @Input({ required: true }) name = "";
  @Input({ required: true }) note = "";
  /**
   * Carries no value, so the listener has to know which record is open.
   */
  @Output() readonly rename = new EventEmitter<void>();
  @Output() readonly remove = new EventEmitter<void>();
}
