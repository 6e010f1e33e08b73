/*
 * Holds what the plain text and the PDF of a summary share, and writes the plain text.
 * `shownSections` picks the sections for both, so they agree on what is shown and how it is
 * numbered. `summaryToPlainText` lets the writer for each kind in `lines` make the text of a
 * section, then joins all and tidies the blank lines, so the writers may be generous with empty
 * strings.
 */
import { insufficientTranscript } from "../ai/summary-prompts.ts";
import {
  type AiRiskItem,
  type AiSectionResult,
  hasFailed,
  hasSectionContent,
  type SectionResults,
} from "../ai/summary-records.ts";
import { type AiSectionKind, TECHNICAL_SUMMARY_CATEGORIES } from "../text/summary-sections.ts";

/**
 * A list of these sets the order of the sections, and `key` finds the result that belongs to a
 * title.
 */
export interface SectionTitle {
  key: AiSectionKind;
  title: string;
}

/** Ends every summary that leaves the room. True also of one that no AI has written. */
export const disclaimer = "Made automatically from live captions, which can be wrong. Check what matters.";

/**
 * The order here is the order of the rows, since `overviewFields` comes from these keys.
 * `satisfies` makes a missing or unknown field a compile error.
 */
export const overviewLabels = {
  meetingTitle: "Meeting Title",
  date: "Date",
  time: "Time",
  participantsHeard: "Participants Heard",
  otherPeopleReferenced: "Others Referenced",
} satisfies Record<keyof AiSectionResult<"MEETING_OVERVIEW">, string>;
/**
 * `Object.keys` is typed as plain strings, hence the cast.
 */
export const overviewFields = Object.keys(overviewLabels) as (keyof typeof overviewLabels)[];
export const notAvailable = "Not available";

/** Risks, the worst first. One of unknown severity counts as medium. */
export function risksBySeverity(risks: AiRiskItem[]) {
  // Only the exact words "high" and "low" count, so "High" or an empty text lands in medium and no
  // risk gets lost.
  const severityOf = ({ severity }: AiRiskItem) => (severity === "high" || severity === "low" ? severity : "medium");
  // Within a severity the risks keep their given order, and a severity without risks is dropped
  // with its label.
  return [
    { severity: "high", label: "High Severity" },
    { severity: "medium", label: "Medium Severity" },
    { severity: "low", label: "Low Severity" },
  ]
    .map((group) => ({ ...group, items: risks.filter((risk) => severityOf(risk) === group.severity) }))
    .filter(({ items }) => items.length);
}

/** The sections with anything to show, in order. */
export const shownSections = (order: readonly SectionTitle[], results: SectionResults) =>
  order.filter(({ key }) => !hasFailed(results[key]) && hasSectionContent(key, results[key]));

/** A summary, or some of its sections, for the clipboard. */
export function summaryToPlainText(order: readonly SectionTitle[], results: SectionResults, ...head: [string, string]) {
  const sections = shownSections(order, results).flatMap(({ key, title }, index) => [
    `${String(index + 1)}. ${title.toUpperCase()}`,
    "-".repeat(40),
    (lines[key] as (result: unknown) => string[])(results[key]).join("\n").trimEnd(),
    "",
  ]);
  // Runs of three or more line breaks shrink to two, which leaves one blank line between blocks.
  // The disclaimer comes only with at least one section; otherwise just the two lines of `head`
  // are left.
  return [...head, "", ...sections, ...(sections.length ? [disclaimer] : [])]
    .join("\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

/**
 * Begins with an empty line to stand apart from what is before it. No items give no lines, not
 * even the heading.
 */
const list = (heading: string, items: readonly string[]) =>
  items.length ? ["", `${heading}:`, ...items.map((item) => `- ${item}`)] : [];
/**
 * Four spaces put the detail below the text of its "- " line; an empty text gives no line.
 */
const detail = (label: string, text: string) => (text ? [`    ${label}: ${text}`] : []);

/**
 * Has one writer for each kind, which gets only a result that passed `shownSections`.
 */
const lines: { [K in AiSectionKind]: (result: AiSectionResult<K>) => string[] } = {
  MEETING_OVERVIEW: (result) =>
    overviewFields.map((field) => `${overviewLabels[field]}: ${result[field] || notAvailable}`),
  EXEC_SUMMARY: ({ sufficient, recognizedStatements, badges, summary, keyTakeaways }) =>
    sufficient
      ? [
          ...(badges.length ? [badges.map(({ label }) => label).join(" · "), ""] : []),
          ...summary.flatMap((paragraph) => [paragraph, ""]),
          ...list("Key Takeaways", keyTakeaways),
        ]
      : [
          insufficientTranscript,
          ...list(
            "Recognized Conversation",
            recognizedStatements.map((statement) => `"${statement}"`),
          ),
        ],
  // Topics are numbered from 1 within the section, apart from the numbers of the sections.
  DETAILED_SUMMARY: ({ overview, topics, conclusions }) => [
    ...(overview ? [overview, ""] : []),
    ...topics.flatMap(({ title, discussion }, index) => [`${String(index + 1)}. ${title}`, discussion, ""]),
    ...list("Conclusions", conclusions),
  ],
  TECHNICAL_SUMMARY: (result) => TECHNICAL_SUMMARY_CATEGORIES.flatMap(({ key, label }) => list(label, result[key])),
  ACTION_ITEMS: ({ actionItems }) => {
    // One owner or deadline makes all tasks show both, so that the lines look alike: a task with
    // only the owner Ana ends in "(Owner: Ana; Due: -)".
    const hasDetails = actionItems.some(({ owner, deadline }) => owner || deadline);
    return actionItems.map(
      ({ description, owner, deadline }) =>
        `- ${description}${hasDetails ? ` (Owner: ${owner || "-"}; Due: ${deadline || "-"})` : ""}`,
    );
  },
  DECISIONS: ({ decisions }) =>
    decisions.flatMap(({ decision, relatedTopic, reason, impact }) => [
      `- ${decision}${relatedTopic ? ` (Related: ${relatedTopic})` : ""}`,
      ...detail("Reason", reason),
      ...detail("Impact", impact),
    ]),
  // The empty string parts one severity from the next; the one after the last is cut off by
  // `trimEnd` in `summaryToPlainText`.
  RISKS: ({ risks }) =>
    risksBySeverity(risks).flatMap(({ label, items }) => [
      `${label}:`,
      ...items.flatMap(({ kind, description, impact, mitigation, owner }) => [
        `- ${kind === "blocker" ? "[Blocker] " : ""}${description}`,
        ...detail("Impact", impact),
        ...detail("Mitigation", mitigation),
        ...detail("Owner", owner),
      ]),
      "",
    ]),
};
