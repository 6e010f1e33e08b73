/*
 * Turns entries from the server into records that the host's lists, details and figures can read
 * without checks for null. `recordOf` fills the gaps and drops answers that repeat the name or
 * address; the small helpers below it judge status and price. `found` then filters and sorts such
 * records.
 */
import { amountOf, formatCurrency } from "../../../protocol/money.ts";
import type { AttendeeEntry } from "../../../protocol/rest/registration-calls.ts";
import { nameQuestion } from "../../../protocol/webinar/registration-rules.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";

/** Somebody who registered, as the host reads them. */
export interface RegistrationRecord extends Pick<AttendeeEntry, "role" | "status"> {
  registration_id: number;
  name: string;
  email: string;
  price: number;
  currency: string;
  /** Milliseconds since 1970. */
  date: number;
  paymentMethod: string;
  /**
   * While this is true, `isUnpaid` stays false, even with a price and no transaction.
   */
  isUnclear: boolean;
  /** Whether the ticket surely isn't paid. */
  isUnpaid: boolean;
  transactionId: string;
  accessCode: string;
  /** `choices` are what they ticked, or all they wrote as one. */
  customAnswers: { question: string; answer: string; choices: string[] }[];
}

/**
 * Brings all forms to a list of texts: null gives none, "Yes" gives one, and a list keeps its
 * entries without the empty ones.
 */
const choicesIn = (answer: AttendeeEntry["responses"][string]) => [answer ?? []].flat().map(String).filter(Boolean);

/** Whether an answer is the address or name, which have places of their own even if a question asks for them. */
const standsElsewhere = (question: string, answer: string, { email, full_name }: AttendeeEntry) =>
  question === "email" ||
  (/^email$/i.test(question) && answer.trim().toLowerCase() === email.toLowerCase()) ||
  (nameQuestion.test(question) && answer.trim() === full_name);

/**
 * A price of "20" without a transaction is unpaid unless it is unclear. A missing price is never
 * unpaid, as neither 0 nor NaN is greater than 0.
 */
export const recordOf = (entry: AttendeeEntry, currency: string): RegistrationRecord => ({
  registration_id: entry.registration_id,
  name: entry.full_name || "Attendee",
  email: entry.email,
  price: Number(entry.price ?? 0),
  currency: entry.currency ?? currency,
  role: entry.role,
  date: entry.registered_at,
  status: entry.status,
  isUnclear: entry.is_unclear,
  isUnpaid: Number(entry.price) > 0 && !entry.transaction_id && !entry.is_unclear,
  paymentMethod: entry.payment_method ?? "–",
  transactionId: entry.transaction_id ?? "–",
  accessCode: entry.access_code ?? "Not Assigned",
  customAnswers: Object.entries(entry.responses).flatMap(([question, given]) => {
    // Empty choices leave "Not Answered" to be shown, while `choices` stays empty, so the figures
    // count the person as having skipped.
    const choices = choicesIn(given);
    const answer = choices.join(", ");
    if (standsElsewhere(question, answer, entry)) return [];
    return { question, answer: answer || "Not Answered", choices };
  }),
});

export const priceOf = ({ price, currency }: RegistrationRecord) => formatCurrency(amountOf(price), currency);

/**
 * Not the opposite of `isOut`: somebody pending is neither in nor out.
 */
export const isIn = ({ status }: Pick<RegistrationRecord, "status">) => status === "confirmed" || status === "paid";
export const isOut = ({ status }: Pick<RegistrationRecord, "status">) =>
  status === "rejected" || status === "cancelled";

/**
 * Made once, as building a collator for each comparison would be slow on long lists.
 */
const order = new Intl.Collator();

export type SortColumn = "name" | "email" | "price" | "date" | "status";

/** Those who have all the words in name or address, in order. */
export function found(
  rows: readonly RegistrationRecord[],
  searched: string,
  { column, isDescending }: { column: SortColumn; isDescending: boolean },
) {
  // An empty search gives no words, and `every` on an empty list is true, so all rows stay.
  const words = searched.split(/\s+/).filter(Boolean);
  const matching = rows.filter(({ name, email }) => words.every((word) => isFoundIn(`${name} ${email}`, word)));
  const sign = isDescending ? -1 : 1;
  // Sorts the new array from `filter`, so the caller's rows keep their order.
  return matching.sort((one, other) => {
    const [a, b] = [one[column], other[column]];
    // A column holds either texts or numbers in all records, so the type of one side settles how
    // both are compared. Rows that are equal keep their order in both directions.
    return sign * (typeof a === "string" ? order.compare(a, String(b)) : a - Number(b));
  });
}
