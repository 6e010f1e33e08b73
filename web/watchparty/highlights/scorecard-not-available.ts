/*
 * Dialog that shows one line of text under an icon, with a button to close it. It decides nothing
 * itself: whoever opens it passes the text.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogClose, MatDialogContent } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { HighlightNotice } from "./highlight-support-dialog.ts";

/** Tells that nothing is known of a recording's parts, or of a match. */
@Component({
  selector: "scorecard-not-available",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogClose, MatDialogContent, MatIcon, MatIconButton],
  template: `
    <mat-dialog-content class="empty">
      <span class="art"><mat-icon>draft</mat-icon></span>
      <p class="muted">{{ notice.name }}</p>
    </mat-dialog-content>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    .art {
      margin-top: var(--vimo-space-4);
    }
  `,
})
export class ScorecardNotAvailable {
  /**
   * The opener has to pass data with a name, as the template reads notice.name without a fallback.
   */
  readonly notice = inject<HighlightNotice>(MAT_DIALOG_DATA);
}
