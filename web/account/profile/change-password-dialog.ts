/*
 * Asks for the old password and twice for the new one, and has the server change it. The template
 * draws its inputs from `fields`, while `passwordForm` holds their values and rules; the two are
 * tied by the control names. `onSubmit` sends only a valid form, then either shows the reason for
 * a refusal and lets the user try again, or locks the form and closes the dialog shortly after.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { type AbstractControl, FormControl, FormGroup, ReactiveFormsModule, Validators } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { ErrorStateMatcher } from "@angular/material/core";
import { MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { passwordPattern } from "../../../protocol/rest/profile-calls.ts";
import { reasonOf, unreachable } from "../../core/rest/remote.ts";
import { ProfileRemote } from "./profile-remote.ts";

/**
 * A function, because each input needs a control of its own. `nonNullable` keeps the value a
 * string, also after a reset.
 */
const filled = () => new FormControl("", { nonNullable: true, validators: Validators.required });

/** Closes with true when the password was changed. */
@Component({
  selector: "app-change-password-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [MatButton, MatDialogModule, MatFormFieldModule, MatIcon, MatIconButton, MatInput, ReactiveFormsModule],
  styles: `
    mat-dialog-content {
      display: grid;
      align-content: start;
      gap: var(--vimo-space-4);
    }
    .done {
      display: flex;
      gap: var(--vimo-space-2);
      color: var(--vimo-success);
    }
  `,
  template: `
    <h2 mat-dialog-title>Change password</h2>
    <form [formGroup]="passwordForm" (ngSubmit)="onSubmit()">
      <mat-dialog-content>
        @for (field of fields; track field.name) {
          <mat-form-field>
            <mat-label>{{ field.label }}</mat-label>
            <input
              matInput
              [type]="field.isHidden ? 'password' : 'text'"
              [formControlName]="field.name"
              [autocomplete]="field.autocomplete"
              [placeholder]="field.placeholder"
              [errorStateMatcher]="field.matcher"
            />
            <button
              matIconButton
              matIconSuffix
              type="button"
              [attr.aria-label]="field.isHidden ? 'Show' : 'Hide'"
              (click)="field.isHidden = !field.isHidden"
            >
              <mat-icon>{{ field.isHidden ? "visibility_off" : "visibility" }}</mat-icon>
            </button>
            <mat-error>{{ field.error() }}</mat-error>
          </mat-form-field>
        }
        <p class="muted">Only these special characters can be used: &#64; $ ! % * ? &amp; #</p>
        <p class="muted">Your other devices are signed out, and leave the event that they are in.</p>
        @if (errorMessage) {
          <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ errorMessage }}</p>
        }
        @if (successMessage) {
          <p class="done" role="status"><mat-icon class="fill">check_circle</mat-icon>{{ successMessage }}</p>
        }
      </mat-dialog-content>
      <mat-dialog-actions align="end">
        <button matButton type="button" (click)="close()">Cancel</button>
        <button matButton="filled" [disabled]="!passwordForm.valid || isSaving" [attr.aria-busy]="isSaving">
          Change password
        </button>
      </mat-dialog-actions>
    </form>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class ChangePasswordDialog {
  readonly #dialog = inject<MatDialogRef<ChangePasswordDialog, boolean>>(MatDialogRef);
  readonly #remote = inject(ProfileRemote);

  /**
   * Whether both new passwords match concerns two controls, so that rule sits on the group and its
   * error appears there, not on `confirmPassword`.
   */
  readonly passwordForm = new FormGroup(
    {
      oldPassword: filled(),
      newPassword: new FormControl("", {
        nonNullable: true,
        validators: [Validators.required, Validators.pattern(passwordPattern)],
      }),
      confirmPassword: filled(),
    },
    { validators: passwordMatchValidator },
  );
  /**
   * Each `name` must be a control of `passwordForm`, as the template binds by it. `isHidden` is
   * kept for each field, so showing one password leaves the others covered.
   */
  readonly fields = [
    {
      name: "oldPassword",
      label: "Current password",
      placeholder: "Enter current password",
      autocomplete: "current-password",
      isHidden: true,
      matcher: new ErrorStateMatcher(),
      error: () => "Enter your current password",
    },
    {
      name: "newPassword",
      label: "New password",
      placeholder: "At least 8 characters",
      autocomplete: "new-password",
      isHidden: true,
      matcher: new ErrorStateMatcher(),
      // A function, so that the message follows the input: an empty field asks for a password, a
      // filled one that breaks the pattern names what it must include.
      error: () =>
        this.passwordForm.controls.newPassword.value
          ? "Must include uppercase, lowercase, a number and a special character."
          : "Enter a new password",
    },
    {
      name: "confirmPassword",
      label: "Confirm New Password",
      placeholder: "Re-enter new password",
      autocomplete: "new-password",
      isHidden: true,
      matcher: {
        // A repeated password that differs leaves its own control valid, so the usual matcher
        // would show nothing. This one also looks at the group's error, but waits until the field
        // was touched, so that it doesn't turn red during the first typing.
        isErrorState: (field) => !!field?.touched && (field.invalid || this.passwordForm.hasError("notSame")),
      },
      // The mismatch comes first: with a new password entered and this field empty, both errors
      // apply and "Passwords do not match." is shown.
      error: () => (this.passwordForm.hasError("notSame") ? "Passwords do not match." : "Enter it again"),
    },
  ] satisfies { matcher: ErrorStateMatcher; [fact: string]: unknown }[];
  /**
   * While true, the whole dialog is inert and the submit button is disabled.
   */
  isSaving = false;
  errorMessage = "";
  successMessage = "";

  async onSubmit() {
    this.errorMessage = "";
    // Makes the errors of fields that were never visited visible too.
    this.passwordForm.markAllAsTouched();
    // The second check keeps a request from being sent twice.
    if (!this.passwordForm.valid || this.isSaving) return;
    this.isSaving = true;
    // The repeated password isn't sent, as the group's validator has already compared it.
    const { oldPassword, newPassword } = this.passwordForm.getRawValue();
    try {
      await this.#remote.changePassword(oldPassword, newPassword);
      this.successMessage = "Password updated successfully!";
      this.passwordForm.disable(); // the old password is no longer right
      // Leaves a second and a half to read the success message. True tells the opener that the
      // password was changed.
      setTimeout(() => this.#dialog.close(true), 1500);
    } catch (error) {
      // The form stays enabled with its values, so that the input can be corrected and sent again.
      this.errorMessage = reasonOf(error, unreachable);
    }
    // After success this doesn't open the way for another submit: a disabled form doesn't count as
    // valid, so button and `onSubmit` still refuse.
    this.isSaving = false;
  }

  close() {
    // False tells the opener that nothing was changed.
    this.#dialog.close(false);
  }
}

function passwordMatchValidator(form: AbstractControl<{ newPassword: string; confirmPassword: string }>) {
  // Null means no error. Two empty fields match as well; `required` on each control reports those.
  return form.value.newPassword === form.value.confirmPassword ? null : { notSame: true };
}
