/*
 * Creates an account from a name, an email and a password. Submitting the form runs `signUp`, and
 * `SignInRemote` then signs the new user in with the token from the same reply, so no separate
 * sign-in follows. `FormAttempt` holds the progress and any refusal, which the template shows
 * above the button.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormField, MatHint, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { RouterLink } from "@angular/router";
import { Logo } from "../core/look/logo.ts";
import { FormAttempt } from "./form-attempt.ts";
import { SignInRemote } from "./sign-in-remote.ts";

/**
 * The name is trimmed in the button's test, so spaces alone don't count as one. While an attempt
 * is busy the button is off, which prevents a second account request from another click.
 */
@Component({
  selector: "signup-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, Logo, MatButton, MatFormField, MatHint, MatIcon, MatInput, MatLabel, RouterLink],
  styleUrl: "./sign-in.css",
  template: `
    <form class="card" (ngSubmit)="signUp()">
      <app-logo />
      <h1>Create your account</h1>
      <mat-form-field>
        <mat-label>Full name</mat-label>
        <input matInput name="fullName" autocomplete="name" required maxlength="100" [(ngModel)]="fullName" />
      </mat-form-field>
      <mat-form-field>
        <mat-label>Email</mat-label>
        <input matInput type="email" name="email" autocomplete="username" required [(ngModel)]="email" />
      </mat-form-field>
      <mat-form-field>
        <mat-label>Password</mat-label>
        <input matInput type="password" name="password" autocomplete="new-password" required [(ngModel)]="password" />
        <mat-hint>At least 8 characters</mat-hint>
      </mat-form-field>
      @if (attempt.refusal) {
        <p class="refused" role="alert"><mat-icon>error</mat-icon>{{ attempt.refusal }}</p>
      }
      <button
        matButton="filled"
        class="vimo-large"
        [disabled]="attempt.busy || !fullName.trim() || !email || !password"
        [attr.aria-busy]="attempt.busy"
      >
        Create account
      </button>
      <p class="other muted">Have an account? <a routerLink="/login">Sign in</a></p>
    </form>
  `,
})
export class SignupPage {
  readonly #remote = inject(SignInRemote);
  /**
   * These three are bound both ways by `ngModel`, so they hold the current text whenever `signUp`
   * reads them.
   */
  fullName = "";
  email = "";
  password = "";
  readonly attempt = new FormAttempt();

  /**
   * Never rejects because of a refused request, as `send` catches the error and keeps its words.
   * The fields aren't cleared, so people can correct one and send again.
   */
  async signUp() {
    await this.attempt.send(async () => {
      await this.#remote.signUp({ fullName: this.fullName, email: this.email, password: this.password });
    });
  }
}
