/*
 * Turns payments into the text of a CSV file: a title block with count and total spend, the
 * headings, one numbered row for each payment, and a closing line. It keeps no state and returns a
 * string, which the caller has to save.
 */
import type { WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { csvCell } from "../../core/export/csv.ts";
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

/** All payments as a comma-separated file, in the order in which they came. */
export function auditReport(transactions: readonly WebinarTransaction[]) {
  const line = (...cells: string[]) => cells.map(csvCell).join(",");
  // Numbers go in bare, while every text passes through `csvCell`, which is why `line` isn't used
  // here. Missing values become a dash.
  const rows = transactions.map((transaction, index) =>
    [
      index + 1,
      csvCell(displayId(transaction)),
      csvCell(transaction.stripe_payment_intent_id ?? "—"),
      csvCell(eventNameOf(transaction)),
      csvCell(formatDate(transaction.created_at)),
      transaction.max_attendees ?? "—",
      transaction.duration_hours ?? "—",
      csvCell(amountText(transaction)),
      csvCell(currencyOf(transaction)),
      csvCell(transaction.payment_status?.toUpperCase() ?? "—"),
    ].join(","),
  );
  // The empty strings make blank lines that set the table apart from title and ending.
  return [
    line("VIMO-HARLEN — Webinar Transaction Audit Report"),
    line("Generated:", new Date().toLocaleString()),
    line("Transactions:", String(transactions.length)),
    line("Total spend:", totalSpendOf(transactions)),
    "",
    line(...headings),
    ...rows,
    "",
    '"--- End of Report — Powered by Vimo-Harlen ---"', // without the quote that `csvCell` puts before a dash
  ].join("\n");
}
