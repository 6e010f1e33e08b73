/*
 * Shows one enlarged picture in a dialog with a close button. The picture's address comes in as
 * the dialog's data, and the image is bounded by the dialog's width and by 80 percent of the
 * window's height.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogClose, MatDialogContent } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";

/** The picture of a question, as large as the window allows. */
@Component({
  selector: "trivia-image-popup",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogClose, MatDialogContent, MatIcon, MatIconButton],
  template: `
    <mat-dialog-content><img alt="Picture of the question" [src]="address" /></mat-dialog-content>
    <button matIconButton mat-dialog-close type="button" aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
  styles: `
    mat-dialog-content {
      max-height: none;
      padding-top: 56px;
    }
    img {
      display: block;
      max-width: 100%;
      max-height: 80dvh;
    }
  `,
})
export class TriviaImagePopup {
  /**
   * An object URL made by the component that opens the dialog. That one also revokes it, so
   * nothing is freed here.
   */
  readonly address = inject<string>(MAT_DIALOG_DATA);
}
