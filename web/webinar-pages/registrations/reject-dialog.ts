/*
 * Asks for an optional reason and sends the rejection to the server itself, so that a failure can
 * be shown beside the text already typed. It closes with a `Rejected` object once the server has
 * accepted. `openRejectPopup` takes that object as the sign to update the wizard and the list, and
 * any other way of closing as a change of mind.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { isIn, priceOf, type RegistrationRecord } from "./registration-record.ts";

/** `message` is what the host should know about it, if anything. */
export interface Rejected {
  /**
   * Empty if there is nothing to tell. The rejection has worked in that case too.
   */
  message: string;
}

/** Rejects a registration, with a reason for the person. */
@Component({
  selector: "reject-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [FormsModule, MatButton, MatDialogModule, MatFormFieldModule, MatIcon, MatIconButton, MatInput],
  styles: `
    .muted {
      margin-bottom: 16px;
    }
  `,
  template: `
    <h2 mat-dialog-title>Reject {{ row.name }}?</h2>
    <mat-dialog-content>
      <p class="muted">
        @if (hasCode) {
          Their access code stops working.
        }
        They are told by email{{ heldUntil }}.
        @if (row.status === "paid") {
          Refund their {{ price }} in your Stripe account.
        }
      </p>
      <mat-form-field>
        <mat-label>Reason, if you want to give one</mat-label>
        <textarea
          matInput
          rows="3"
          maxlength="1000"
          placeholder="e.g. Payment not received..."
          [(ngModel)]="rejectionReason"
        ></textarea>
      </mat-form-field>
      @if (problem) {
        <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ problem }}</p>
      }
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Cancel</button>
      <button
        matButton="filled"
        class="vimo-danger"
        [disabled]="isSaving"
        [attr.aria-busy]="isSaving"
        (click)="confirmRejection()"
      >
        {{ isSaving ? "Rejecting..." : "Reject" }}
      </button>
    </mat-dialog-actions>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class RejectDialog {
  /**
   * The caller passes `row` and `heldUntil`. The fields below are read from it once, so it has to
   * stay first.
   */
  readonly #data = inject<{ row: RegistrationRecord; heldUntil: string }>(MAT_DIALOG_DATA);
  readonly row = this.#data.row;
  /**
   * The line about the access code is left out for somebody who isn't in.
   */
  readonly hasCode = isIn(this.row);
  readonly price = priceOf(this.row);
  readonly heldUntil = this.#data.heldUntil;
  readonly #remote = inject(WebinarRemote);
  readonly #dialog = inject<MatDialogRef<RejectDialog, Rejected>>(MatDialogRef);
  rejectionReason = "";
  /**
   * Makes the whole dialog inert and disables the button, so neither a second press nor a change
   * of the reason gets in while the request runs.
   */
  isSaving = false;
  problem = "";

  /**
   * On failure the dialog stays open with `rejectionReason` untouched, and the next try first
   * clears the old `problem`.
   */
  async confirmRejection() {
    this.isSaving = true;
    this.problem = "";
    try {
      // An answer without `message` counts as an empty one, so the caller always gets a string.
      const { message = "" } = await this.#remote.rejectAttendee(this.row.registration_id, this.rejectionReason);
      this.#dialog.close({ message });
    } catch (error) {
      this.problem = reasonOf(error, "Failed to reject. Check your connection, then try again");
    }
    this.isSaving = false;
  }
}
