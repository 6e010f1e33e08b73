/*
 * Turns the results for a summary's sections into content for pdfmake, without making the file
 * itself. `summaryPdfContent` takes the sections that have something to show, numbers them, and
 * lets the builder for each kind in `bodies` make what stands below the heading. The builders
 * share small helpers for lists, tables and pictures beside text. Styles such as `bodyText` and
 * the table layout `rows` are used by name only, so the document that takes this content must
 * define them.
 */
import type { Content, ContentColumns, ContentStack, ContentText, TableCell } from "pdfmake/interfaces";
import { insufficientTranscript } from "../ai/summary-prompts.ts";
import type { AiRiskItem, AiSectionResult, SectionResults } from "../ai/summary-records.ts";
import { type AiSectionKind, TECHNICAL_SUMMARY_CATEGORIES } from "../text/summary-sections.ts";
import { type PdfIcon, pdfDotIconSvg, pdfIconSvg, pdfRoundIconSvg } from "../../core/export/pdf-icons.ts";
import { colours } from "../../core/export/pdf-page.ts";
import {
  disclaimer,
  notAvailable,
  overviewFields,
  overviewLabels,
  risksBySeverity,
  type SectionTitle,
  shownSections,
} from "./summary-text.ts";

/**
 * The `Record` type makes a new section kind without an icon a compile error.
 */
const icons: Record<AiSectionKind, PdfIcon> = {
  MEETING_OVERVIEW: "calendar",
  EXEC_SUMMARY: "document",
  DETAILED_SUMMARY: "layers",
  TECHNICAL_SUMMARY: "code",
  ACTION_ITEMS: "checklist",
  DECISIONS: "gavel",
  RISKS: "warning",
};
const overviewIcons: Record<keyof typeof overviewLabels, PdfIcon> = {
  meetingTitle: "tag",
  date: "calendar",
  time: "clock",
  participantsHeard: "people",
  otherPeopleReferenced: "person",
};
/**
 * Fills table cells that have no value; the meeting overview says `notAvailable` instead.
 */
const nothing = "—";

/** A summary, without the header of its document. */
export function summaryPdfContent(order: readonly SectionTitle[], results: SectionResults): Content[] {
  // The number counts the shown sections, not their place in `order`: if the first of three is
  // empty, the second becomes "1.".
  const sections = shownSections(order, results).map(({ key, title }, index): Content => ({
    stack: [
      {
        columns: [
          pdfRoundIconSvg(icons[key], colours.accent, 24),
          {
            text: `${String(index + 1)}. ${title}`,
            style: "sectionHeading",
            color: colours.primary,
            width: "*",
            margin: [8, 3, 0, 0],
          },
        ],
        margin: [0, 0, 0, 8],
      },
      ...(bodies[key] as (result: unknown) => Content[])(results[key]),
    ],
    margin: [0, 0, 0, 18],
  }));
  // With nothing to show, the result is an empty array without the disclaimer, so a caller can
  // tell by its length.
  return sections.length ? [...sections, { text: disclaimer, style: "disclaimerText", margin: [0, 4, 0, 0] }] : [];
}

const heading = (text: string): Content => ({ text, style: "subHeading" });
const paragraph = (text: string): Content => ({ text, style: "bodyText" });
/**
 * No items give no content, not even the title, so callers can spread the result without a check.
 * The items are copied because pdfmake's types want an array that can be changed.
 */
const list = (items: readonly string[], title?: string): Content[] =>
  items.length ? [...(title ? [heading(title)] : []), { ul: [...items], style: "bodyText" }] : [];
/** A picture with its text beside it. */
const besides = (
  picture: ReturnType<typeof pdfIconSvg>,
  content: ContentText | ContentStack,
  margin: [number, number, number, number],
): ContentColumns => ({ columns: [picture, { ...content, width: "*" }], margin });
/**
 * pdfmake repeats the one header row on each page that the table reaches. `headers`, `widths` and
 * every row must have the same number of cells.
 */
const table = (headers: string[], widths: (string | number)[], rows: TableCell[][]): Content => ({
  table: { headerRows: 1, widths, body: [headers.map((text) => ({ text, style: "tableHeader" })), ...rows] },
  layout: "rows",
  margin: [0, 0, 0, 4],
});

/**
 * Each builder takes the result of its own kind. TypeScript can't see that `bodies[key]` and
 * `results[key]` belong to the same kind, hence the cast where they meet.
 */
const bodies: { [K in AiSectionKind]: (result: AiSectionResult<K>) => Content[] } = {
  MEETING_OVERVIEW: (result) => [
    {
      table: {
        headerRows: 0,
        widths: ["*", "62%"],
        body: overviewFields.map((field) => [
          besides(
            pdfIconSvg(overviewIcons[field], colours.accent, 10),
            { text: overviewLabels[field].toUpperCase(), style: "overviewLabel", margin: [5, 1, 0, 0] },
            [0, 3, 0, 3],
          ),
          { text: result[field] || notAvailable, style: "overviewValue", margin: [0, 3, 0, 3] },
        ]),
      },
      layout: "lightHorizontalLines",
    },
  ],
  // Without enough transcript, only a fixed note and the quoted statements are shown, and badges,
  // summary and takeaways are left out even if there are some.
  EXEC_SUMMARY: ({ sufficient, recognizedStatements, badges, summary, keyTakeaways }) =>
    sufficient
      ? [
          ...(badges.length
            ? [
                {
                  text: badges.map(({ label }) => label).join("  ·  "),
                  style: "badgeText",
                  color: colours.primary,
                  margin: [0, 0, 0, 10] as [number, number, number, number],
                },
              ]
            : []),
          ...summary.map(paragraph),
          ...(keyTakeaways.length ? [heading("Key Takeaways")] : []),
          ...keyTakeaways.map((text) =>
            besides(pdfRoundIconSvg("check", colours.accent, 13), { text, margin: [6, 1, 0, 0] }, [0, 3, 0, 3]),
          ),
        ]
      : [
          paragraph(insufficientTranscript),
          ...list(
            recognizedStatements.map((statement) => `"${statement}"`),
            "Recognized Conversation",
          ),
        ],
  // Topics carry their number in a dot. All but the first get 10 points of space above, as the
  // first follows the heading or the overview.
  DETAILED_SUMMARY: ({ overview, topics, conclusions }) => [
    ...(overview ? [paragraph(overview)] : []),
    ...topics.map(({ title, discussion }, index) =>
      besides(
        pdfDotIconSvg(String(index + 1), colours.accent, 20),
        {
          stack: [
            { text: title, bold: true, fontSize: 11, color: colours.primary },
            { text: discussion, style: "bodyText", margin: [0, 2, 0, 0] },
          ],
          margin: [8, 0, 0, 0],
        },
        [0, index ? 10 : 0, 0, 0],
      ),
    ),
    ...list(conclusions, "Conclusions"),
  ],
  // The categories set the order and the labels; those without items vanish.
  TECHNICAL_SUMMARY: (result) => TECHNICAL_SUMMARY_CATEGORIES.flatMap(({ key, label }) => list(result[key], label)),
  // One owner or deadline among all tasks is enough for the table, and the gaps get a dash. If
  // three tasks have neither, they become a plain list rather than a table with two empty columns.
  ACTION_ITEMS: ({ actionItems }) =>
    actionItems.some(({ owner, deadline }) => owner || deadline)
      ? [
          table(
            ["Owner", "Task", "Due Date"],
            ["22%", "*", "25%"],
            actionItems.map(({ owner, description, deadline }) => [owner || nothing, description, deadline || nothing]),
          ),
        ]
      : list(actionItems.map(({ description }) => description)),
  // The decision and its topic are parts of one text, so the topic runs on in the same line,
  // smaller and muted.
  DECISIONS: ({ decisions }) => [
    table(
      ["Decision", "Reason", "Impact"],
      ["*", "30%", "34%"],
      decisions.map(({ decision, relatedTopic, reason, impact }) => [
        {
          text: [
            { text: decision, bold: true },
            ...(relatedTopic
              ? [{ text: ` (Related: ${relatedTopic})`, italics: true, color: colours.muted, fontSize: 8.5 }]
              : []),
          ],
        },
        reason || nothing,
        impact || nothing,
      ]),
    ),
  ],
  // Makes one table for each severity that occurs. `index` counts only those, so the first table
  // has no space above it even when there is no high risk.
  RISKS: ({ risks }) =>
    risksBySeverity(risks).flatMap(({ severity, label, items }, index) => {
      // The severity is typed as a plain string, hence the cast. `risksBySeverity` gives only
      // high, medium and low, so `colours.risk` needs these three.
      const color = colours.risk[severity as keyof typeof colours.risk];
      return [
        { text: label, style: "subHeading", color, margin: [0, index ? 10 : 0, 0, 4] },
        table(
          ["Risk", "Impact", "Mitigation", "Owner"],
          ["*", "24%", "*", "15%"],
          items.map((risk) => riskRow(risk, color)),
        ),
      ];
    }),
};

/**
 * The cells must keep the order of the headers in `RISKS`: risk, impact, mitigation, owner. It may
 * stand below `bodies` because it is read only when a builder runs.
 */
const riskRow = ({ kind, description, impact, mitigation, owner }: AiRiskItem, color: string): TableCell[] => [
  {
    text: [
      ...(kind === "blocker" ? [{ text: "Blocker — ", bold: true, color }] : []),
      { text: description, bold: true },
    ],
  },
  impact || nothing,
  mitigation || nothing,
  owner || nothing,
];
