/*
 * Shows one payment and prints its invoice. The payment and today's prices come in as dialog data,
 * and the texts on display are worked out once, when the dialog is created. `printInvoice` adds
 * the support contact from the page settings, builds the HTML and hands it to `printDocument`,
 * with a toast for each outcome.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { PricingConfig, WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { PageSettingsRemote } from "../../core/rest/page-settings-remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { buildInvoiceHtml } from "./invoice.ts";
import { printDocument } from "./print-document.ts";
import { StatusBadge } from "./status-badge.ts";
import { currencyOf } from "./transaction-list.ts";
import { amountText, countText, displayId, eventNameOf, formatDateTime, hoursText } from "./transaction-texts.ts";

export interface TransactionDialogData {
  transaction: WebinarTransaction;
  /** Today's prices. */
  pricing: PricingConfig | null;
}

/** One payment with all that is known of it, and its invoice. */
@Component({
  selector: "transaction-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogModule, MatIcon, MatIconButton, StatusBadge],
  templateUrl: "./transaction-dialog.html",
  styleUrl: "./transaction-dialog.css",
})
export class TransactionDialog {
  /**
   * Initializers run from top to bottom: `transaction` needs this field, and the texts below need
   * `transaction`.
   */
  readonly #data = inject<TransactionDialogData>(MAT_DIALOG_DATA);
  readonly #settings = inject(PageSettingsRemote);
  readonly #toasts = inject(ToastService);
  readonly transaction = this.#data.transaction;
  isDownloadingInvoice = false;

  readonly id = displayId(this.transaction);
  readonly amount = amountText(this.transaction);
  readonly currency = currencyOf(this.transaction);
  readonly eventName = eventNameOf(this.transaction);
  readonly attendees = countText(this.transaction.max_attendees);
  readonly duration = hoursText(this.transaction);
  readonly date = formatDateTime(this.transaction.created_at);
  readonly references = [
    { label: "Payment Intent ID", id: this.transaction.stripe_payment_intent_id },
    { label: "Checkout Session ID", id: this.transaction.stripe_session_id },
  ];

  async printInvoice() {
    // A second click while the settings are still loading would otherwise print the invoice twice.
    if (this.isDownloadingInvoice) return;
    this.isDownloadingInvoice = true;
    try {
      // Settings that can't be loaded cost the invoice only its contact, which is then null. They
      // don't end up in the catch below.
      const settings = await this.#settings.getPageSettings().catch(() => null);
      const html = buildInvoiceHtml(this.transaction, {
        pricing: this.#data.pricing,
        contact: settings?.supportContact ?? null,
        origin: location.origin,
      });
      // False means that no window came up, which is not an exception, so it gets its own warning
      // here.
      if (printDocument(html))
        this.#toasts.toast("Invoice ready — save as PDF from the print dialog.", ToastKind.Success);
      else this.#toasts.toast("Popup blocked. Please allow popups for this site.", ToastKind.Warning, 6000);
    } catch (error) {
      console.error("The invoice could not be made", error);
      this.#toasts.toast("Failed to generate invoice.", ToastKind.Danger);
    } finally {
      // Runs after success, a blocked window and an error alike, so that the invoice can be asked
      // for again.
      this.isDownloadingInvoice = false;
    }
  }
}
