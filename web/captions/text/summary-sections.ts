/*
 * Lists the sections of a meeting summary, which of them are optional, and the categories of the
 * technical one. AiSectionKind is both a value with the details and a type made of its keys, so a
 * section added to the value extends the type and sectionKinds as well.
 */
import type { LineIconName } from "./line-icons.ts";

interface SectionKind {
  title: string;
  icon: LineIconName;
  /**
   * Not a position in sectionKinds: the numbers skip 4, so ACTION_ITEMS has order 5 but index 4.
   */
  order: number;
}

/** The sections of a meeting's summary. */
export const AiSectionKind = {
  MEETING_OVERVIEW: { title: "Meeting Overview", icon: "auto_awesome", order: 0 },
  EXEC_SUMMARY: { title: "Executive Summary", icon: "summarize", order: 1 },
  DETAILED_SUMMARY: { title: "Detailed Summary", icon: "article", order: 2 },
  TECHNICAL_SUMMARY: { title: "Technical Summary", icon: "code", order: 3 },
  ACTION_ITEMS: { title: "Action Items", icon: "checklist", order: 5 },
  DECISIONS: { title: "Decisions Log", icon: "gavel", order: 6 },
  RISKS: { title: "Risks and Blockers", icon: "warning_amber", order: 7 },
} satisfies Record<string, SectionKind>;
export type AiSectionKind = keyof typeof AiSectionKind;

/**
 * Object.keys is typed as plain strings, hence the cast. The keys come in the order in which they
 * are written above.
 */
export const sectionKinds = Object.keys(AiSectionKind) as AiSectionKind[];

/** Shown only when there is something in them. */
export const OPTIONAL_SECTION_KINDS = [
  "DETAILED_SUMMARY",
  "TECHNICAL_SUMMARY",
  "ACTION_ITEMS",
  "DECISIONS",
  "RISKS",
] as const satisfies (keyof typeof AiSectionKind)[];

export const TECHNICAL_SUMMARY_CATEGORIES = [
  { key: "architecture", label: "Architecture" },
  { key: "codeChanges", label: "Code Changes" },
  { key: "infrastructure", label: "Infrastructure" },
  { key: "dependencies", label: "Dependencies" },
] as const;
