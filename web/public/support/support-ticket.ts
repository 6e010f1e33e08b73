/*
 * Takes a question in a dialog and sends it to the platform's support. Typing updates message and
 * btnDisable, and submitQuery sends the text while isSaving makes the whole form inert. On success
 * the form closes and ThankyouDialog opens. On failure the form stays open with the text and shows
 * the reason, so that the person can try again.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialog, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormField } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { lineBreak } from "../../../protocol/rest/support-calls.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { ThankyouDialog } from "./thankyou-dialog.ts";

/** A form for questions to whoever runs the platform. The dialog's data is their address. */
@Component({
  selector: "support-ticket",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [FormsModule, MatButton, MatDialogModule, MatFormField, MatIcon, MatIconButton, MatInput],
  template: `
    <h2 mat-dialog-title>Vimo Help & Support Center</h2>
    <form (ngSubmit)="submitQuery()">
      <mat-dialog-content>
        <p>
          Whatever you have questions about Vimo features or anything else, please write to us at
          <b>{{ contact }}</b>. Our team is always ready to answer all your questions.
        </p>
        <mat-form-field>
          <textarea
            matInput
            name="query"
            rows="10"
            maxlength="9000"
            placeholder="Please mention your query here"
            aria-label="Your question"
            [(ngModel)]="message"
            (ngModelChange)="messageInput()"
          ></textarea>
        </mat-form-field>
        @if (refusal) {
          <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ refusal }}</p>
        }
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton="filled" [disabled]="btnDisable || isSaving" [attr.aria-busy]="isSaving">Submit Query</button>
      </mat-dialog-actions>
    </form>
    <button matIconButton mat-dialog-close type="button" aria-label="Close">
      <mat-icon>close</mat-icon>
    </button>
  `,
  styles: `
    mat-dialog-content {
      display: grid;
      align-content: start;
      gap: var(--vimo-space-4);
    }
    b {
      color: var(--mat-sys-primary);
      overflow-wrap: anywhere;
    }
    .refused {
      display: flex;
      gap: var(--vimo-space-2);
      color: var(--mat-sys-error);
    }
  `,
})
export class SupportTicket {
  readonly #dialog = inject(MatDialog);
  readonly matDiaRef = inject<MatDialogRef<SupportTicket>>(MatDialogRef);
  readonly userRemote = inject(UserRemote);
  /**
   * Comes from whoever opens the dialog and is only shown in the text. The question itself goes
   * through userRemote and not to this address.
   */
  readonly contact = inject<string>(MAT_DIALOG_DATA);
  message = "";
  /**
   * Starts true because message starts empty. After that messageInput keeps it in step with the
   * text.
   */
  btnDisable = true;
  isSaving = false;
  refusal = "";

  /**
   * Runs after message has its new value, because the template lists the two-way binding before
   * this handler. In the other order it would judge the text as it was one keystroke earlier.
   */
  messageInput() {
    this.btnDisable = !this.message.trim();
    // Text of nothing but spaces and line breaks counts as no text. After this line message is
    // either empty or has at least one visible character.
    if (this.btnDisable) this.message = "";
  }

  async submitQuery() {
    // Repeats the button's condition, so that a submit event that doesn't come from the button, or
    // a second one before the next render, sends nothing.
    if (this.btnDisable || this.isSaving) return;
    this.isSaving = true;
    // Clears the reason of an earlier attempt, or it would still stand there while the new one is
    // under way.
    this.refusal = "";
    try {
      // Trims before it replaces line breaks, so those at the ends are dropped and not turned into
      // markers: "Hi\nthere\n" is sent as "Hi", lineBreak, "there".
      await this.userRemote.submitSupportMessage({ queryText: this.setInvitationMsg(this.message.trim()) });
      // Reached only when the call has succeeded. The form closes first, so the thanks don't open
      // on top of it.
      this.matDiaRef.close();
      this.thankYou();
    } catch (error) {
      this.refusal = reasonOf(error, "Your question could not be sent. Check your connection and try again");
    } finally {
      // Runs after success and failure alike. Without it a failed attempt would leave the form
      // inert, with no way to try again.
      this.isSaving = false;
    }
  }

  /**
   * Replaces every newline, not just the first. A textarea's value has plain \n for its line
   * breaks on all systems, so there is no \r to handle.
   */
  setInvitationMsg = (text: string) => text.replaceAll("\n", lineBreak);

  thankYou() {
    openDialog(this.#dialog, ThankyouDialog, { width: "400px" });
  }
}
