/*
 * Derives what the host sees about registrations: open invitations, shares by status and a chart
 * for each countable question. `buildFormQuestions` groups the answers by question, picks a chart
 * from the field type or the wording, then counts values, years or ranges. Shares are taken of the
 * people who answered, not of the ticks. Nothing is stored between calls.
 */
import type { RegistrationFormField } from "../../../protocol/webinar/registration-page.ts";
import { answerNamesOf } from "../../../protocol/webinar/registration-rules.ts";
import type { ChartItem } from "../../core/look/chart.ts";
import { type WebinarDraft, invitedOf, presentersOf } from "../wizard/webinar-draft.ts";
import type { RegistrationRecord } from "./registration-record.ts";

/** How often each value comes, in the order in which they were met. */
function counted(values: readonly string[]) {
  // A Map keeps the order of insertion, so equal counts stay in the order met even after the
  // stable sort in `byCount`.
  const counts = new Map<string, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].map(([label, count]) => ({ label, count }));
}

/** Adds each item's share of all, in percent. */
export const withShares = (items: readonly ChartItem[], all: number) =>
  items.map((item) => ({ ...item, share: Math.round((100 * item.count) / all) }));

/**
 * Sorts the given array in place, so it should be handed a fresh one, as `counted` returns.
 */
const byCount = (items: ChartItem[]) => items.sort((one, other) => other.count - one.count);
const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** The addresses that are invited but have neither registered nor a place on the stage. */
export function pendingInvites(webinar: WebinarDraft, attendees: readonly RegistrationRecord[]) {
  const known = new Set([...attendees.map(({ email }) => email), ...presentersOf(webinar)].map(inSmallLetters));
  return [...new Set(invitedOf(webinar).map(inSmallLetters))].filter((address) => !known.has(address));
}
const inSmallLetters = (address: string) => address.trim().toLowerCase();

/**
 * Three confirmed and one pending give 75 and 25 percent. Without attendees there are no items, so
 * nothing is divided by zero.
 */
export const statusCounts = (attendees: readonly RegistrationRecord[]) =>
  withShares(counted(attendees.map(({ status }) => capital(status))), attendees.length);

type ChartType = "doughnut" | "yearBar" | "histogram" | "hbar";

export interface FormQuestion {
  question: string;
  chartType: ChartType;
  /**
   * People who gave an answer, however many choices each ticked.
   */
  totalResponses: number;
  skippedCount: number;
  items: Required<ChartItem>[];
  /** Smallest, mean and largest of numbers. */
  span: { least: number; mean: number; most: number } | null;
}

/** Questions about who somebody is, which make no chart. */
const personal = /name|e-?mail|phone|mobile|telephone|address|linkedin|website/;
const choiceTypes = ["checkbox", "select", "radio"];
const textTypes = ["text", "email", "tel", "textarea"];

/**
 * The order of the checks decides. A select named "Company name" is charted because its type comes
 * first, while a number field named "Phone" is dropped by its words before its type counts.
 */
function resolveChartType(question: string, type: string | undefined, answers: number): ChartType | null {
  if (type && choiceTypes.includes(type)) return "doughnut";
  if (type === "date") return "yearBar";
  const words = question.toLowerCase();
  if (personal.test(words)) return null;
  if (type === "number") return "histogram";
  // Free text ends here; the guesses by wording below serve questions whose type isn't known or
  // isn't handled above.
  if (type && textTypes.includes(type)) return null;
  if (/birth\s*date|\bdob\b|date of birth|\bborn\b/.test(words)) return "yearBar";
  if (/\b(age|years?|count|quantity)\b|how many/.test(words)) return "histogram";
  // Counts distinct answers: up to eight make slices, more make bars.
  return answers <= 8 ? "doughnut" : "hbar";
}

/** What people answered to the questions that can be counted. */
export function buildFormQuestions(
  attendees: readonly RegistrationRecord[],
  formSchema: readonly RegistrationFormField[],
): FormQuestion[] {
  const names = answerNamesOf(formSchema);
  // Names and fields are matched by index, so `names` has to keep the order of the schema. Keys
  // are in small letters, as is the lookup below.
  const types = new Map(formSchema.map(({ type }, index) => [names[index]?.toLowerCase(), type]));
  const answersOf = new Map<string, string[][]>();
  for (const { question, choices } of attendees.flatMap(({ customAnswers }) => customAnswers)) {
    // An empty answer counts as skipped, so a question that nobody filled in doesn't appear.
    if (!choices.length) continue;
    const answers = answersOf.get(question);
    if (answers) answers.push(choices);
    else answersOf.set(question, [choices]);
  }
  return [...answersOf].flatMap(([question, people]) => {
    const answers = people.flat();
    const type = types.get(question.toLowerCase());
    const wanted = resolveChartType(question, type, new Set(answers).size);
    if (!wanted) return [];
    const chartType = answers.length > people.length ? "hbar" : wanted; // who ticked several isn't a slice of anything
    // `parseFloat` reads a leading number, so "10 years" gives 10, and "none" is dropped. Whoever
    // wrote "none" still counts in `totalResponses`, so the shares may add up to less than 100.
    const numbers = chartType === "histogram" ? answers.map(parseFloat).filter(Number.isFinite) : [];
    // Also keeps `spanOf` from an empty list, for which it would return infinite ends.
    if (chartType === "histogram" && !numbers.length) return [];
    const [totalResponses, skippedCount] = [people.length, attendees.length - people.length];
    const most = type || chartType !== "hbar" ? Infinity : 10; // of texts that nobody chose from a list
    // If two people tick three boxes, one choice may have 100 percent and another 50, so shares
    // can add up to more than 100.
    const items = withShares(itemsOf(chartType, answers, numbers, most), totalResponses);
    return { question, chartType, totalResponses, skippedCount, items, span: numbers.length ? spanOf(numbers) : null };
  });
}

function itemsOf(chartType: ChartType, answers: readonly string[], numbers: readonly number[], most: number) {
  if (chartType === "histogram") return buckets(numbers);
  // Relies on answers that begin with the year: "1990-04-02" counts as "1990". The years are
  // sorted by label and not by count, so that they run in time.
  if (chartType === "yearBar")
    return counted(answers.map((answer) => answer.slice(0, 4))).sort((one, other) =>
      one.label < other.label ? -1 : 1,
    );
  // Sorted before it is cut, so the most frequent answers are the ones that stay.
  return byCount(counted(answers)).slice(0, most);
}

function spanOf(numbers: readonly number[]) {
  const sum = numbers.reduce((all, number) => all + number, 0);
  // Folding avoids spreading the list into `Math.min`, which can fail on very long lists.
  const ends = numbers.reduce(([least, most], one) => [Math.min(least, one), Math.max(most, one)] as const, [
    Infinity,
    -Infinity,
  ] as readonly [number, number]);
  return { least: ends[0], mean: Math.round(sum / numbers.length), most: ends[1] };
}

/** Five ranges of the same width, without the empty ones. */
function buckets(numbers: readonly number[]) {
  const { least, most } = spanOf(numbers);
  // From 1 to 10 the width is 10 / 5 = 2, which gives 1–2 up to 9–10. The added 1 keeps the
  // largest number inside the last range, and equal numbers get a width of 1.
  const width = Math.max(1, Math.ceil((most - least + 1) / 5));
  return Array.from({ length: 5 }, (_, index) => {
    const from = least + index * width;
    // The upper end is excluded, so a number on a border isn't counted twice.
    const count = numbers.filter((number) => number >= from && number < from + width).length;
    return { label: `${String(from)}–${String(from + width - 1)}`, count };
  }).filter(({ count }) => count > 0);
}
