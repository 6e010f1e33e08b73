import { Location } from "@angular/common";
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Router } from "@angular/router";
import { AppState } from "../../core/app-state.ts";
import { PageFrame } from "./page-frame.ts";

/** Page after a payment that was given up. */
@Component({
  selector: "app-payment-cancel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, PageFrame],
  styleUrl: "./join-paid-event-page.css",
  template: `
    <page-frame background="#F2F2F5" [canGoBack]="false">
      <section class="card state">
        <mat-icon class="cancel-icon">error</mat-icon>
        <h1>Payment Cancelled</h1>
        <p>Your payment process was interrupted or cancelled. Don't worry, no charges were made to your account.</p>
        <button matButton="filled" (click)="tryAgain()"><mat-icon>refresh</mat-icon>Try Again</button>
        @if (!isGuest) {
          <button matButton (click)="goToDashboard()">Return to Dashboard</button>
        }
      </section>
    </page-frame>
  `,
})
export class PaymentCancelPage {
  readonly #location = inject(Location);
  readonly #router = inject(Router);
  readonly isGuest = !inject(AppState).CurrentUser;

  /** The event whose ticket it was, or "" if that is gone. */
  @Input() event = "";

  /** Leads back to the form, as the checkout is over and the seat is free again. */
  async tryAgain() {
    if (this.event) await this.#router.navigate(["/join-paid-event", this.event]);
    else this.#location.back();
  }

  async goToDashboard() {
    await this.#router.navigateByUrl("/dashboard");
  }
}
