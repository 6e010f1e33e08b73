import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import { Router, RouterLink } from "@angular/router";
import { AddressRule } from "../../core/look/address-rule.ts";
import { ShortForm } from "../../core/pages/short-form.ts";
import { SharedComputerBox } from "./shared-computer-box.ts";
import { SignInRemote } from "./sign-in-remote.ts";

@Component({
  selector: "login-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AddressRule, FormsModule, MatFormField, MatInput, MatLabel, RouterLink, SharedComputerBox, ShortForm],
  template: `
    <short-form heading="Sign in" button="Sign in" [work]="signIn">
      @if (wasSignedOut) {
        <p class="muted" role="status">You were signed out. Sign in to go on.</p>
      }
      <mat-form-field>
        <mat-label>Email</mat-label>
        <input matInput type="email" name="email" autocomplete="username" required address [(ngModel)]="email" />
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
      <shared-computer-box [(isShared)]="isShared" />
      <p below>New to Vimo? <a routerLink="/signup">Create an account</a></p>
      <p below>Invited to an event? <a routerLink="/joinevent">Join with its link or number</a></p>
    </short-form>
  `,
})
export class LoginPage {
  readonly #remote = inject(SignInRemote);
  readonly wasSignedOut = inject(Router).currentNavigation()?.extras.state?.["wasSignedOut"] === true;
  email = "";
  password = "";
  isShared = false;

  signIn = () => this.#remote.signIn({ email: this.email, password: this.password }, this.isShared);
}
