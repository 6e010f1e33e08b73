/*
 * Signs people in by email and password. The form's submit runs `signIn`, which passes both to
 * `SignInRemote`; that stores the token and user in the app's state. `FormAttempt` covers the time
 * between, disabling the button and keeping the reason if it fails.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { Router, RouterLink } from "@angular/router";
import { Logo } from "../core/look/logo.ts";
import { FormAttempt } from "./form-attempt.ts";
import { SignInRemote } from "./sign-in-remote.ts";

/**
 * Each input needs its `name`, by which `ngModel` registers it with the form around it.
 */
@Component({
  selector: "login-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, Logo, MatButton, MatFormField, MatIcon, MatInput, MatLabel, RouterLink],
  styleUrl: "./sign-in.css",
  template: `
    <form class="card" (ngSubmit)="signIn()">
      <app-logo />
      <h1>Sign in</h1>
      @if (wasSignedOut) {
        <p class="muted" role="status">You were signed out. Sign in to go on.</p>
      }
      <mat-form-field>
        <mat-label>Email</mat-label>
        <input matInput type="email" name="email" autocomplete="username" required [(ngModel)]="email" />
      </mat-form-field>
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
        class="vimo-large"
        [disabled]="attempt.busy || !email || !password"
        [attr.aria-busy]="attempt.busy"
      >
        Sign in
      </button>
      <p class="other muted">New to Vimo? <a routerLink="/signup">Create an account</a></p>
    </form>
  `,
})
export class LoginPage {
  readonly #remote = inject(SignInRemote);
  /**
   * Read while the page is being created, as the router gives the current navigation only until it
   * ends. Whoever sends people here sets the flag in the navigation's state; opened by address,
   * there is none and this is false.
   */
  readonly wasSignedOut = inject(Router).currentNavigation()?.extras.state?.["wasSignedOut"] === true;
  email = "";
  password = "";
  readonly attempt = new FormAttempt();

  /**
   * Success changes only the app's state, through the remote; this method doesn't navigate. After
   * a refusal both fields keep what was typed.
   */
  async signIn() {
    await this.attempt.send(async () => {
      await this.#remote.signIn({ email: this.email, password: this.password });
    });
  }
}
