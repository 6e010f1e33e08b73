/*
 * Works out what the payment history shows: which payments in which order, which page buttons, and
 * the total spent. The functions keep no state and leave the list they are given unchanged, so
 * they can be called again on the same payments with another choice.
 */
import { amountOf, formatCurrency } from "../../../protocol/money.ts";
import type { WebinarTransaction } from "../../../protocol/rest/billing-calls.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";

export const pageSize = 8;

export type SortField = "stripe_payment_intent_id" | "eventName" | "created_at" | "total_amount";
/**
 * `TransactionHistory` passes itself as this, so a field renamed here must be renamed there.
 */
export interface ListChoice {
  filterStatus: string;
  searchQuery: string;
  sortField: SortField;
  sortDirection: "asc" | "desc";
}

/** The payments that are searched for, in the chosen order. Equal ones keep the order that they had. */
export function chosenTransactions(transactions: readonly WebinarTransaction[], choice: ListChoice) {
  const { filterStatus, sortField, sortDirection } = choice;
  const sign = sortDirection === "asc" ? 1 : -1;
  // Amounts are turned into numbers, as compared as text 100 would come before 20.
  const valueOf = (transaction: WebinarTransaction) =>
    sortField === "total_amount" ? amountOf(transaction.total_amount) : transaction[sortField];
  return transactions
    .filter(({ payment_status }) => filterStatus === "all" || payment_status === filterStatus)
    .filter(({ eventName, stripe_payment_intent_id, stripe_session_id }) =>
      [eventName, stripe_payment_intent_id, stripe_session_id].some((text) => isFoundIn(text, choice.searchQuery)),
    )
    .map((transaction) => ({ transaction, value: valueOf(transaction) }))
    .sort((one, other) => sign * compare(one.value, other.value))
    .map(({ transaction }) => transaction);
}

/**
 * One collator for all comparisons, as creating one for each would slow down sorting. Its
 * `compare` is bound and works detached.
 */
const { compare: compareTexts } = new Intl.Collator();

function compare(one: unknown, other: unknown) {
  if (typeof one === "string" && typeof other === "string") return compareTexts(one, other);
  return typeof one === "number" && typeof other === "number" ? one - other : 0;
}

/**
 * Stands among page numbers, so it must not be one itself.
 */
export const gap = -1;

/** The pager's buttons: first, last and those around the current page, with gaps between. */
export function pageNumbersOf(pages: number, current: number) {
  // Seven is also the most that the longer form yields: first, gap, three around the current page,
  // gap, last.
  if (pages <= 7) return Array.from({ length: pages }, (_, index) => index + 1);
  // First and last page are added separately, so they are kept out here. Page 5 of 10 gives 1,
  // gap, 4, 5, 6, gap, 10; page 1 gives 1, 2, gap, 10.
  const [from, to] = [Math.max(2, current - 1), Math.min(pages - 1, current + 1)];
  const around = Array.from({ length: to - from + 1 }, (_, index) => from + index);
  return [1, ...(current > 3 ? [gap] : []), ...around, ...(current < pages - 2 ? [gap] : []), pages];
}

/**
 * In capitals, so that "usd" and "USD" add up to one total.
 */
export const currencyOf = ({ currency }: WebinarTransaction) => (currency || "USD").toUpperCase();

/** The sum of what was paid, for each currency: "$120.00", or "$120.00 USD + €35.00 EUR". */
export function totalSpendOf(transactions: readonly WebinarTransaction[]) {
  const totals = new Map<string, number>();
  for (const transaction of transactions) {
    if (transaction.payment_status !== "paid") continue;
    const currency = currencyOf(transaction);
    totals.set(currency, (totals.get(currency) ?? 0) + (amountOf(transaction.total_amount) ?? 0));
  }
  if (totals.size < 2) {
    // Without any paid payment the map is empty, and the default gives zero dollars.
    const [[currency, total] = ["USD", 0]] = totals;
    return formatCurrency(total, currency);
  }
  return [...totals].map(([currency, total]) => `${formatCurrency(total, currency)} ${currency}`).join(" + ");
}
