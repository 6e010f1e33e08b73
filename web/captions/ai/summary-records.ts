import * as v from "valibot";
import type { AiTokenUsage } from "../../../protocol/rest/summary-calls.ts";
import type { CaptionEntry } from "../caption-lines.ts";
import { AiSectionKind, TECHNICAL_SUMMARY_CATEGORIES } from "../text/summary-sections.ts";

/** One section of a summary that is to be made. */
export interface SummaryTask {
  task: AiSectionKind;
  priority: number;
  /** Which findings of the plan it is given. */
  requiredFields: string[];
}

/** A transcript as the summary is made from it. */
export interface MeetingTranscript {
  meeting: { title: string; date: string; durationMinutes: number; timeRangeText: string };
  participants: { name: string }[];
  transcript: { speaker: string; time: string; text: string }[];
}

/** Anything that a chat service gives in place of a text, as text. */
export function asText(value: unknown): string {
  if (value === null || value === undefined) return "";
  if (typeof value !== "object") return String(value as string | number | boolean);
  const { description, decision, text, title, name } = value as Record<string, unknown>;
  const found = [description, decision, text, title, name].find(Boolean);
  return found === undefined ? JSON.stringify(value) : asText(found);
}

/** Texts and lists that take what belongs in them from any answer, however odd. */
const text = v.optional(v.pipe(v.unknown(), v.transform(asText)), "");
const listOf = <S extends v.GenericSchema>(item: S) =>
  v.optional(
    v.pipe(
      v.unknown(),
      v.transform((value) => [value].flat().filter((part) => part !== null && part !== undefined && part !== "")),
      v.array(item),
    ),
    [],
  );
const texts = listOf(v.pipe(v.unknown(), v.transform(asText)));
/** An item of a list. One that is only a text fills its first field. */
const item = <E extends v.ObjectEntries>(first: string & keyof E, entries: E) =>
  v.pipe(
    v.unknown(),
    v.transform((value) => (value && typeof value === "object" && !Array.isArray(value) ? value : { [first]: value })),
    v.object(entries),
  );

const categories = Object.fromEntries(TECHNICAL_SUMMARY_CATEGORIES.map(({ key }) => [key, texts])) as Record<
  (typeof TECHNICAL_SUMMARY_CATEGORIES)[number]["key"],
  typeof texts
>;

const sections = {
  MEETING_OVERVIEW: v.object({
    meetingTitle: text,
    date: text,
    time: text,
    participantsHeard: text,
    otherPeopleReferenced: text,
  }),
  EXEC_SUMMARY: v.pipe(
    v.object({
      /** Whether enough was said. If not, there are only `recognizedStatements`. */
      sufficient: v.fallback(v.optional(v.boolean(), true), true),
      recognizedStatements: texts,
      badges: listOf(item("label", { label: text, tone: text })),
      summary: texts,
      keyTakeaways: texts,
    }),
    v.transform((result) => ({
      ...result,
      sufficient: result.sufficient && result.summary.length + result.keyTakeaways.length > 0,
    })),
  ),
  DETAILED_SUMMARY: v.object({
    overview: text,
    topics: listOf(item("title", { title: text, discussion: text })),
    conclusions: texts,
  }),
  TECHNICAL_SUMMARY: v.object(categories),
  ACTION_ITEMS: v.object({
    actionItems: listOf(item("description", { description: text, owner: text, deadline: text, priority: text })),
  }),
  DECISIONS: v.object({
    decisions: listOf(
      item("decision", { decision: text, reason: text, impact: text, relatedTopic: text, confidence: text }),
    ),
  }),
  RISKS: v.object({
    risks: listOf(
      item("description", {
        description: text,
        severity: text,
        kind: text,
        impact: text,
        mitigation: text,
        owner: text,
      }),
    ),
  }),
} satisfies Record<AiSectionKind, v.GenericSchema>;

export type AiSectionResult<K extends AiSectionKind = AiSectionKind> = v.InferOutput<(typeof sections)[K]>;
export type AiActionItem = AiSectionResult<"ACTION_ITEMS">["actionItems"][number];
export type AiDecisionItem = AiSectionResult<"DECISIONS">["decisions"][number];
export type AiRiskItem = AiSectionResult<"RISKS">["risks"][number];

export const readSection = <K extends AiSectionKind>(kind: K, value: object) =>
  v.parse(sections[kind], value) as AiSectionResult<K>;

/** A section that could not be made. */
export interface FailedSection {
  error: true;
  reason: string;
}
export type SectionResults = { [K in AiSectionKind]?: AiSectionResult<K> | FailedSection };

export const hasFailed = (result: object | undefined): result is FailedSection => !!result && "error" in result;

/** A section's result, if it was made. */
export function resultOf<K extends AiSectionKind>(results: SectionResults, kind: K): AiSectionResult<K> | undefined {
  const result = results[kind];
  return hasFailed(result) ? undefined : (result as AiSectionResult<K> | undefined);
}

export function hasSectionContent(kind: AiSectionKind, result: object | undefined) {
  if (!result) return false;
  return kind === "MEETING_OVERVIEW" || kind === "EXEC_SUMMARY" || Object.values(result).some((value) => value.length);
}

/** A summary that is being made or done. */
export interface StudioSummary {
  id: string;
  title: string;
  defaultTitle: string;
  renamed: boolean;
  createdAt: number;
  sourceLabel: string;
  groupId: string;
  groupName: string;
  lineCount: number;
  entries: CaptionEntry[];
  /** "done" once the sections that every summary has are there. */
  status: "analyzing" | "dispatching" | "done" | "error";
  executionPlan: SummaryTask[];
  /** A new object after each result. */
  sectionResults: SectionResults;
  error: string;
  tokens: AiTokenUsage;
  /** The number of the run. Results of earlier ones are dropped. */
  epoch: number;
}

export const noTokens: AiTokenUsage = { promptTokens: 0, completionTokens: 0, totalTokens: 0 };
export const isRunning = ({ status }: StudioSummary) => status === "analyzing" || status === "dispatching";
