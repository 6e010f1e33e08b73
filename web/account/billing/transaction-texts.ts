import { amountOf, formatCurrency } from "../../../protocol/money.ts";
import type { WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { currencyOf } from "./transaction-list.ts";

/**
 * How payments are written on the screen, on invoices and in the report: the same for every reader, by the host's
 * clocks.
 */
export const formatDate = (value: string | number | null | undefined) => written(value, "MMM dd, yyyy");
export const formatDateTime = (value: string | number | null | undefined) => written(value, "MMM d, yyyy, h:mm a");

const written = (value: string | number | null | undefined, pattern: string) =>
  formatInstant(value || null, pattern) || "—";

/** A payment's id on the screen, and the number of its invoice. */
export const displayId = ({ id }: WebinarTransaction) => `VMH-${String(id).padStart(6, "0")}`;

export const amountText = (transaction: WebinarTransaction) =>
  formatCurrency(amountOf(transaction.total_amount), currencyOf(transaction));

export const eventNameOf = ({ eventName }: WebinarTransaction) => eventName || "Unnamed Webinar";

export const hoursText = ({ duration_hours: hours }: WebinarTransaction) =>
  typeof hours === "number" ? `${String(hours)}h` : "—";

export const countText = (count: number | null | undefined) => count?.toLocaleString() ?? "";

export const formatIntentId = (id: string | null | undefined) =>
  !id ? "—" : id.length > 20 ? `${id.slice(0, 20)}…` : id;

const statuses: Partial<Record<string, { label: string; color: string }>> = {
  paid: { label: "Paid", color: "#4ade80" },
  pending: { label: "Pending", color: "#facc15" },
  failed: { label: "Failed", color: "#f87171" },
  refunded: { label: "Refunded", color: "#60a5fa" },
};

export const getStatusLabel = (status: string | null | undefined) =>
  status ? (statuses[status]?.label ?? status) : "—";
export const getStatusColor = (status: string | null | undefined) => statuses[status ?? ""]?.color ?? "#94a3b8";
/** The colour of a status at twelve percent, as a background. */
export const getStatusBg = (status: string | null | undefined) => `${getStatusColor(status)}1f`;
