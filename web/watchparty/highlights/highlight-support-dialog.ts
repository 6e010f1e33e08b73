/*
 * Shows one line of text in a dialog, with a button and an icon that both close it. The text comes
 * with the dialog's data, so whoever opens it has to pass an object with a name.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import {
  MAT_DIALOG_DATA,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";

/** What a notice says. */
export interface HighlightNotice {
  /**
   * The whole message, shown as it is.
   */
  name: string;
}

/** Tells that a part of a recording can't be played. */
@Component({
  selector: "highlight-support-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogActions, MatDialogClose, MatDialogContent, MatDialogTitle, MatIcon, MatIconButton],
  template: `
    <h2 mat-dialog-title>Not available</h2>
    <mat-dialog-content>{{ notice.name }}</mat-dialog-content>
    <mat-dialog-actions><button matButton="filled" mat-dialog-close>Got it</button></mat-dialog-actions>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class HighlightSupportDialog {
  /**
   * The type is only a promise to the compiler: nothing checks the data when the dialog opens.
   */
  readonly notice = inject<HighlightNotice>(MAT_DIALOG_DATA);
}
