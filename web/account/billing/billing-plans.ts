/*
 * Shows two tabs, the history of payments and a price calculator, and loads today's prices once
 * for both. The prices live in plain fields here and reach the two children through their inputs,
 * together with the loading and error flags for the calculator. Choosing the history tab also
 * makes that child fetch its payments again.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit, ViewChild } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import { MatIcon } from "@angular/material/icon";
import { RouterLink } from "@angular/router";
import type { PricingConfig } from "../../../protocol/rest/billing-calls.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { PricingCalculator } from "./pricing-calculator.ts";
import { SubscriptionRemote } from "./subscription-remote.ts";
import { TransactionHistory } from "./transaction-history.ts";

/** The dashboard's view of money: what a host has paid, and what the next webinar would cost. */
@Component({
  selector: "billing-plans",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatIcon,
    PricingCalculator,
    RouterLink,
    TransactionHistory,
  ],
  template: `
    <header>
      <div class="grow">
        <h1>Billing</h1>
        <p class="muted">Your payments for hosting webinars</p>
      </div>
      <a matButton class="vimo-small" routerLink="/settings/payments"><mat-icon>settings</mat-icon>Payment settings</a>
      <mat-button-toggle-group hideSingleSelectionIndicator aria-label="Billing" [value]="selectedBillingTab">
        <mat-button-toggle value="history" (click)="selectTab('history')"
          ><mat-icon>receipt_long</mat-icon> History</mat-button-toggle
        >
        <mat-button-toggle value="pricing" (click)="selectTab('pricing')"
          ><mat-icon>calculate</mat-icon> Pricing</mat-button-toggle
        >
      </mat-button-toggle-group>
    </header>
    <div [hidden]="selectedBillingTab !== 'history'">
      <transaction-history [pricing]="pricing" />
    </div>
    <div [hidden]="selectedBillingTab !== 'pricing'">
      <pricing-calculator [pricing]="pricing" [isLoadingPricing]="isLoadingPricing" [pricingError]="pricingError" />
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--vimo-space-3);
      margin-bottom: var(--vimo-space-5);
    }
    h1 {
      font: var(--mat-sys-headline-large);
      letter-spacing: var(--mat-sys-headline-large-tracking);
    }
    mat-icon {
      vertical-align: text-bottom;
      --vimo-icon: 16px;
    }
    @media (max-width: 819px) {
      .grow {
        flex-basis: 100%;
      }
    }
  `,
})
export class BillingPlans implements OnInit {
  readonly #subscriptionRemote = inject(SubscriptionRemote);
  readonly #toasts = inject(ToastService);
  @ViewChild(TransactionHistory) history!: TransactionHistory;

  selectedBillingTab: "history" | "pricing" = "history";
  /** Today's prices; null until they are known. */
  pricing: PricingConfig | null = null;
  /**
   * True from the start, because the request leaves as soon as the component is initialised.
   */
  isLoadingPricing = true;
  pricingError = false;

  ngOnInit() {
    void this.fetchPricing();
  }

  /**
   * Fetches on every click on "History", even if that tab is already open, so payments made in the
   * meantime appear.
   */
  selectTab(tab: BillingPlans["selectedBillingTab"]) {
    this.selectedBillingTab = tab;
    if (tab === "history") void this.history.fetchTransactions();
  }

  /**
   * Never rejects because of a failed request, so `ngOnInit` may start it without waiting.
   */
  async fetchPricing() {
    try {
      // An answer without prices counts as unknown prices, not as an error.
      this.pricing = (await this.#subscriptionRemote.getPricingConfig()).pricing ?? null;
    } catch (error) {
      // On failure `pricing` stays null: the history still works, and the calculator learns of the
      // trouble through `pricingError`.
      this.#subscriptionRemote.handleException(error);
      this.pricingError = true;
      this.#toasts.toast("Failed to load the prices.", ToastKind.Danger);
    } finally {
      // Runs after success and failure alike, so the loading state can't get stuck.
      this.isLoadingPricing = false;
    }
  }
}
