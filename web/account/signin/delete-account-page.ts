/*
 * Asks for the password and then deletes the signed-in user's account. The page holds just the
 * password and the call; `ShortForm` gets that call through its `work` input, beside the heading
 * and the button's text.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { AppState } from "../../core/app-state.ts";
import { ShortForm } from "../../core/pages/short-form.ts";
import { SignInRemote } from "./sign-in-remote.ts";

@Component({
  selector: "delete-account-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatButton, MatFormField, MatInput, MatLabel, RouterLink, ShortForm],
  template: `
    <short-form heading="Delete your account?" button="Delete account" isDanger [work]="deleteAccount">
      <p>
        This deletes the account {{ appState.CurrentUser?.email }} with all its events and emails. It can't be undone.
      </p>
      <mat-form-field>
        <mat-label>Password</mat-label>
        <input
          matInput
          type="password"
          name="password"
          autocomplete="current-password"
          required
          [(ngModel)]="password"
        />
      </mat-form-field>
      <a below matButton routerLink="/dashboard">Keep it</a>
    </short-form>
  `,
})
export class DeleteAccountPage {
  readonly appState = inject(AppState);
  readonly #remote = inject(SignInRemote);
  password = "";

  /**
   * An arrow function in a field, as the template hands it over as a value and a plain method
   * would lose `this`. The password is read when it runs, so it is the one typed last.
   */
  deleteAccount = () => this.#remote.deleteAccount(this.password);
}
