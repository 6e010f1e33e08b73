import type { WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { currencyOf, totalSpendOf } from "./transaction-list.ts";
import { amountText, displayId, eventNameOf, formatDate } from "./transaction-texts.ts";

const headings = [
  "No.",
  "Invoice",
  "Payment Intent ID",
  "Event / Webinar",
  "Date",
  "Max Attendees",
  "Duration (hours)",
  "Amount",
  "Currency",
  "Payment Status",
];

/** All payments as the rows of a spreadsheet, in the order in which they came. */
export const auditReport = (transactions: readonly WebinarTransaction[]) => [
  ["VIMO-HARLEN — Webinar Transaction Audit Report"],
  ["Generated:", new Date().toLocaleString()],
  ["Transactions:", String(transactions.length)],
  ["Total spend:", totalSpendOf(transactions)],
  [],
  headings,
  ...transactions.map((transaction, index) => [
    String(index + 1),
    displayId(transaction),
    transaction.stripe_payment_intent_id ?? "—",
    eventNameOf(transaction),
    formatDate(transaction.created_at),
    String(transaction.max_attendees ?? "—"),
    String(transaction.duration_hours ?? "—"),
    amountText(transaction),
    currencyOf(transaction),
    transaction.payment_status?.toUpperCase() ?? "—",
  ]),
  [],
  ["--- End of Report — Powered by Vimo-Harlen ---"],
];
