/*
 * Builds a complete HTML page for one payment, with styles included, as a string. The values are
 * first turned into texts and then set into one template through the small helpers `item` and
 * `charge`. `chargesOf` works out the three amounts of the table separately, since a payment
 * stores only its total: it recalculates them from prices and shows them only if they agree with
 * what was paid. The total itself always comes from the payment.
 */
import { amountOf, formatCurrency, roundedAmount } from "../../../protocol/money.ts";
import type { PricingConfig, WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { escapeMarkup as text } from "../../core/toasts/markup.ts";
import { invoiceStyles } from "./invoice-styles.ts";
import { currencyOf } from "./transaction-list.ts";
import {
  amountText,
  countText,
  displayId,
  eventNameOf,
  formatDate,
  formatDateTime,
  getStatusLabel,
} from "./transaction-texts.ts";
import { webinarPrice } from "./webinar-price.ts";

/** What an invoice needs beside the payment itself. */
interface Surroundings {
  /** Today's prices, in dollars. */
  pricing: PricingConfig | null;
  /**
   * Without a contact the sentence about queries is left out of the footer.
   */
  contact: string | null;
  /** The address of the page's files. */
  origin: string;
}

/** The document of one payment, to print or to save as PDF. */
export function buildInvoiceHtml(transaction: WebinarTransaction, { pricing, contact, origin }: Surroundings) {
  const isUpgrade = transaction.purchase_type === "upgrade";
  const attendees = countText(transaction.max_attendees ?? 0);
  const hours = String(transaction.duration_hours ?? 0);
  // Escaped once here, because the name goes into the markup in two places.
  const event = text(eventNameOf(transaction));
  const eventId = text(String(transaction.event_id ?? ""));
  const issued = formatDate(transaction.created_at);
  const total = text(amountText(transaction));
  const status = transaction.payment_status ?? "";
  const lines = chargesOf(transaction, isUpgrade, pricing);
  const number = displayId(transaction);

  // The value goes in as markup, which lets the payment status pass a whole `span`. Escaping is
  // therefore up to the caller.
  const item = (label: string, value: string) => `<div><dt>${label}</dt><dd>${value}</dd></div>`;
  // As with `item`, nothing is escaped here: the first charge brings its own `em` along in the
  // name.
  const charge = (name: string, description: string, quantity: string, amount: string) =>
    `<tr><td><b>${name}</b><small>${description}</small></td><td><span>${quantity}</span></td><td>${amount}</td></tr>`;
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <title>Invoice ${number} — Vimo-Harlen</title>
    <style>${invoiceStyles(origin)}</style>
  </head>
  <body>
    <header>
      <div class="brand"><i>V</i><p><b>Vimo-Harlen</b><small>Webinar Platform</small></p></div>
      <div class="number"><h1>Invoice</h1><p>${number}</p></div>
      <dl>
        ${item("Issue Date", issued)}
        ${item("Event ID", `#${eventId}`)}
        ${item("Currency", text(currencyOf(transaction)))}
        ${item("Payment Status", `<span class="pill ${pills[status] ?? ""}">${text(getStatusLabel(status))}</span>`)}
      </dl>
    </header>
    <main>
      <section class="webinar">
        <small>Webinar</small>
        <h2>${event}</h2>
        <span>Event #${eventId}</span>
        <dl>
          ${item("Attendees", attendees)}
          ${item("Duration", `${hours}h`)}
          ${item("Issued", formatDateTime(transaction.created_at))}
        </dl>
      </section>
      <h3>Charges</h3>
      <table>
        <thead><tr><th>Item</th><th>Quantity</th><th>Amount</th></tr></thead>
        <tbody>
          ${charge(
            `${event} <em>(${isUpgrade ? "Upgrade" : "Initial Purchase"})</em>`,
            `Up to ${attendees} attendees`,
            attendees,
            lines.attendees,
          )}
          ${charge("Session Duration", "Streaming time billed per hour", `${hours}h`, lines.duration)}
          ${charge(
            "Platform Fee",
            `Vimo-Harlen infrastructure &amp; support${isUpgrade ? " (waived for upgrades)" : ""}`,
            "1",
            lines.fee,
          )}
        </tbody>
      </table>
      <dl class="totals">
        ${item("Subtotal", total)}
        <div class="grand"><dt>Total charged</dt><dd>${total}</dd></div>
      </dl>
      <h3>Payment Reference</h3>
      <dl class="reference">
        ${item("Payment Intent ID", text(transaction.stripe_payment_intent_id || "—"))}
        ${item("Checkout Session ID", text(transaction.stripe_session_id || "—"))}
        ${item("Invoice Number", number)}
        ${item("Payment Processor", "Stripe Payments")}
      </dl>
    </main>
    <footer>
      <p>
        This is an official invoice issued by Vimo-Harlen for webinar services rendered.<br />
        ${contact ? `For queries, contact ${text(contact)} · ` : ""}Generated ${issued}
      </p>
      <b>Vimo-Harlen</b>
    </footer>
  </body>
</html>`;
}

/**
 * A status that isn't listed, such as "paid", gets no extra class and keeps the green of the plain
 * pill. The constant may stand below its use, as it is read only when an invoice is built.
 */
const pills: Partial<Record<string, string>> = { pending: "yellow", failed: "red", refunded: "blue" };

/** The charges by the prices of the payment, or else by today's. None if they don't add up to what was paid. */
function chargesOf(transaction: WebinarTransaction, isUpgrade: boolean, today: PricingConfig | null) {
  const currency = currencyOf(transaction);
  // The payment's own prices come first. Today's are in dollars, so a payment in euros without its
  // own gets none, and its lines become dashes.
  const pricing = transaction.pricing ?? (currency === "USD" ? today : null);
  const price = webinarPrice(pricing, transaction.max_attendees ?? 0, transaction.duration_hours ?? 0);
  // An upgrade is charged no base fee, so it is 0 here and in the sum.
  const lines = { attendees: price.attendeeLine, duration: price.durationLine, fee: isUpgrade ? 0 : price.baseFee };
  // Each line is rounded before adding, so the sum is that of the amounts as printed. For 100
  // attendees at 0.015, one hour at 2.50 and a fee of 10 it is 1.50 + 2.50 + 10 = 14. Unknown
  // lines count as 0.
  const sum = Object.values(lines).reduce<number>((total, line) => total + roundedAmount(line ?? 0, currency), 0);
  const charged = roundedAmount(amountOf(transaction.total_amount) ?? 0, currency);
  // One condition decides for all three lines, so an invoice shows either the whole breakdown or
  // only dashes. The test for null matters when nothing was charged: with unknown prices the sum
  // is 0 as well and would seem to match.
  const written = (line: number | null) =>
    price.total !== null && sum === charged ? formatCurrency(line, currency) : "—";
  return { attendees: written(lines.attendees), duration: written(lines.duration), fee: written(lines.fee) };
}
