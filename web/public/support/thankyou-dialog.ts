/*
 * Confirms in a small dialog that a question was sent. It has no state and no input: SupportTicket
 * opens it after a successful call, and the close button ends it.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";

/**
 * The close button sits outside the dialog's content and closes through mat-dialog-close, so the
 * class needs no reference to its dialog. The headline's padding is set through Material's own
 * variable, as the title directive brings its own padding.
 */
@Component({
  selector: "thankyou-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogModule, MatIcon, MatIconButton],
  template: `
    <mat-icon class="fill sent">check_circle</mat-icon>
    <h2 mat-dialog-title>Thank you</h2>
    <mat-dialog-content>Your question is on its way. We answer by email.</mat-dialog-content>
    <button matIconButton mat-dialog-close type="button" aria-label="Close">
      <mat-icon>close</mat-icon>
    </button>
  `,
  styles: `
    :host {
      display: block;
      padding-top: var(--vimo-space-8);
      text-align: center;
    }
    .sent {
      --vimo-icon: 56px;
      color: var(--vimo-success);
    }
    h2 {
      --mat-dialog-headline-padding: 8px 24px;
    }
  `,
})
export class ThankyouDialog {}
