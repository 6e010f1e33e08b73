/*
 * Asks for the password once more before an account is deleted. Submitting the form runs
 * `deleteAccount`, which sends the password through `SignInRemote` inside a `FormAttempt`. The
 * attempt keeps the button off meanwhile and holds the words of a refusal for the template.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { AppState } from "../core/app-state.ts";
import { Logo } from "../core/look/logo.ts";
import { FormAttempt } from "./form-attempt.ts";
import { SignInRemote } from "./sign-in-remote.ts";

/**
 * The fields are plain properties and no signals, so the view relies on eager change detection to
 * notice `busy` and `refusal`. The button has no type and therefore submits the form.
 */
@Component({
  selector: "delete-account-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, Logo, MatButton, MatFormField, MatIcon, MatInput, MatLabel, RouterLink],
  styleUrl: "./sign-in.css",
  template: `
    <form class="card" (ngSubmit)="deleteAccount()">
      <app-logo />
      <h1>Delete your account?</h1>
      <p>Your events and mail go with {{ appState.CurrentUser?.email }}. Nobody can bring them back.</p>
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
      @if (attempt.refusal) {
        <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ attempt.refusal }}</p>
      }
      <button
        matButton="filled"
        class="vimo-large vimo-danger"
        [disabled]="attempt.busy || !password"
        [attr.aria-busy]="attempt.busy"
      >
        Delete account
      </button>
      <a matButton routerLink="/dashboard">Keep it</a>
    </form>
  `,
})
export class DeleteAccountPage {
  /**
   * Public, as a template can't reach a `#` field. It supplies the address that tells people which
   * account would go.
   */
  readonly appState = inject(AppState);
  readonly #remote = inject(SignInRemote);
  password = "";
  readonly attempt = new FormAttempt();

  /**
   * A failure doesn't leave this method: `send` turns it into `attempt.refusal`, and the typed
   * password stays for another try.
   */
  async deleteAccount() {
    await this.attempt.send(async () => {
      await this.#remote.deleteAccount(this.password);
    });
  }
}
