import { Location } from "@angular/common";
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Router } from "@angular/router";
import { AppState } from "../../core/app-state.ts";
import { PageFrame } from "./page-frame.ts";

/** Where the checkout leads to when somebody gives up. */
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

  /** Whose ticket it was; empty when that is gone. */
  @Input() event = "";

  /** The checkout is over, and the seat anybody's. */
  async tryAgain() {
    if (this.event) await this.#router.navigate(["/join-paid-event", this.event]);
    else this.#location.back();
  }

  async goToDashboard() {
    await this.#router.navigateByUrl("/dashboard");
  }
}
