/*
 * Shows the form for a new account and passes its values to `SignInRemote.signUp`. That ends in
 * the same steps as a sign-in, so a new user is signed in at once and led on from there. The form
 * checks its fields in the template, by the validators of Angular forms.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatError, MatFormField, MatHint, MatLabel } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { AddressRule } from "../../core/look/address-rule.ts";
import { ShortForm } from "../../core/pages/short-form.ts";
import { SharedComputerBox } from "./shared-computer-box.ts";
import { SignInRemote } from "./sign-in-remote.ts";

/**
 * The password needs both `required` and `minlength`, as the length rule lets an empty value pass:
 * 7 letters fail by `minlength`, none at all by `required`. Each `mat-error` shows only while its
 * field is invalid.
 */
@Component({
  selector: "signup-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AddressRule,
    FormsModule,
    MatError,
    MatFormField,
    MatHint,
    MatInput,
    MatLabel,
    RouterLink,
    SharedComputerBox,
    ShortForm,
  ],
  template: `
    <short-form heading="Create your account" button="Create account" marksFields [work]="signUp">
      <mat-form-field>
        <mat-label>Full name</mat-label>
        <input matInput name="fullName" autocomplete="name" required maxlength="100" [(ngModel)]="fullName" />
        <mat-error>Enter your name</mat-error>
      </mat-form-field>
      <mat-form-field>
        <mat-label>Email</mat-label>
        <input matInput type="email" name="email" autocomplete="username" required address [(ngModel)]="email" />
        <mat-error>Enter a full email address</mat-error>
      </mat-form-field>
      <mat-form-field>
        <mat-label>Password</mat-label>
        <input
          matInput
          type="password"
          name="password"
          autocomplete="new-password"
          required
          minlength="8"
          [(ngModel)]="password"
        />
        <mat-hint>At least 8 characters</mat-hint>
        <mat-error>Use at least 8 characters</mat-error>
      </mat-form-field>
      <shared-computer-box [(isShared)]="isShared" />
      <p below>Have an account? <a routerLink="/login">Sign in</a></p>
    </short-form>
  `,
})
export class SignupPage {
  readonly #remote = inject(SignInRemote);
  fullName = "";
  email = "";
  password = "";
  /**
   * Stays false in the desktop app, where the box shows nothing to tick.
   */
  isShared = false;

  /**
   * An arrow function, as `short-form` calls it without this object. The device isn't given here:
   * `SignInRemote` adds it.
   */
  signUp = () =>
    this.#remote.signUp({ fullName: this.fullName, email: this.email, password: this.password }, this.isShared);
}
