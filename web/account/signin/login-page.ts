/*
 * Shows the sign-in form and hands the email, password and shared-computer choice to
 * `SignInRemote`, which signs the user in and leads them on. The form itself never navigates. Two
 * notices can stand above the fields: one for somebody who was signed out, and one for the refunds
 * that `deleteAccount` puts into the navigation state on its way here.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { Router, RouterLink } from "@angular/router";
import { AddressRule } from "../../core/look/address-rule.ts";
import { isSignedOut } from "../../core/navigation/way-back.ts";
import { ShortForm } from "../../core/pages/short-form.ts";
import { refundText } from "../../core/refunds.ts";
import { SharedComputerBox } from "./shared-computer-box.ts";
import { SignInRemote } from "./sign-in-remote.ts";

@Component({
  selector: "login-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AddressRule,
    FormsModule,
    MatFormField,
    MatIcon,
    MatIconButton,
    MatInput,
    MatLabel,
    RouterLink,
    SharedComputerBox,
    ShortForm,
  ],
  template: `
    <short-form heading="Sign in" button="Sign in" [work]="signIn">
      @if (wasSignedOut) {
        <p class="muted" role="status">You were signed out. Sign in to continue.</p>
      }
      @if (refunds) {
        <p class="refused" role="alert">
          <mat-icon class="fill">warning</mat-icon><span class="grow">{{ refundText(refunds) }}</span>
          <button matIconButton type="button" aria-label="Close" (click)="closeRefunds()">
            <mat-icon>close</mat-icon>
          </button>
        </p>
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
      <p below>Invited to an event? <a routerLink="/joinevent">Join with its link or ID</a></p>
    </short-form>
  `,
})
export class LoginPage {
  readonly #remote = inject(SignInRemote);
  /**
   * Worked out once, while the page is built: `inject` works only then. The notice therefore stays
   * as long as this page does.
   */
  readonly wasSignedOut = isSignedOut(inject(Router));
  /** Paid tickets of an account that was just deleted. Kept in the history, so that they still show after a reload. */
  refunds = Number((history.state as { refunds?: number } | null)?.refunds ?? 0);
  /**
   * A template sees only members of its class, so the imported function needs a field.
   */
  readonly refundText = refundText;
  email = "";
  password = "";
  isShared = false;

  /**
   * Clears both places: the field hides the notice at once, as 0 is falsy, and the history entry
   * keeps it hidden after a reload. The spread keeps what else the entry holds, such as the
   * router's own keys.
   */
  closeRefunds() {
    this.refunds = 0;
    history.replaceState({ ...(history.state as object | null), refunds: 0 }, "");
  }

  /**
   * An arrow function, so that `this` still holds when `short-form` calls it as `work`. It reads
   * the fields at that moment.
   */
  signIn = () => this.#remote.signIn({ email: this.email, password: this.password }, this.isShared);
}
