/*
 * Holds the instructions for the chat service and joins them into prompts: one for the planner,
 * and one for each kind of section. Both begin with a task line that names what is asked for. The
 * planner's answer feeds the section prompts: the service picks fields from its `knowledge` and
 * passes them to `buildSectionPrompt`. So the field names in these texts are keys that code reads,
 * not just wording. The conversation is not part of a prompt but is sent beside it.
 */
import { meetingFacts, taskLine, withKnownFacts } from "../../../protocol/summary-prompt.ts";
import { type AiSectionKind, sectionKinds } from "../text/summary-sections.ts";
import type { MeetingTranscript } from "./summary-records.ts";

export const insufficientTranscript =
  "The available transcript does not contain sufficient information to generate a reliable executive summary.";

/**
 * These names also stand in the shape that the planner is told to return. They have to match:
 * `pickFields` silently leaves out a name that the knowledge doesn't have.
 */
export const OVERVIEW_FIELDS = [
  "meetingTitle",
  "meetingDate",
  "meetingTime",
  "participantsHeard",
  "otherPeopleReferenced",
  "transcriptSufficient",
];
/**
 * Enough to choose between the two shapes of the executive summary: the first field decides, and
 * the quotes fill `recognizedStatements` when too little was said.
 */
export const EXEC_SUMMARY_FIELDS = ["transcriptSufficient", "importantQuotes"];

/** The fields in which the plan says whether there is anything for each optional section. */
const signals: Partial<Record<AiSectionKind, string>> = {
  DETAILED_SUMMARY: "hasDiscussion",
  TECHNICAL_SUMMARY: "hasTechnicalContent",
  ACTION_ITEMS: "hasActionItems",
  DECISIONS: "hasDecisions",
  RISKS: "hasRisks",
};

/**
 * Goes into the planner and every section but `MEETING_OVERVIEW`, which copies known facts and
 * doesn't interpret speech.
 */
const quality = `The transcript comes from automatic speech recognition: it has wrong words, names spelled by their sound, and broken sentences. Work out what was meant. Correct an obvious error silently where the right word follows from the context or from elsewhere in the transcript. Never invent facts, names, dates or numbers.`;

/**
 * Reaches the planner directly and the sections through `outputRules`.
 */
const language = `# Language
People may speak any language, or several. Write in the language in which most of the meeting was held. Keep names, product names and quotes as they were said.`;

/**
 * For the executive, detailed and technical sections. Action items, decisions and risks have
 * fields of their own instead of a label and a sentence.
 */
const itemStyle = `Write each item as a short topic label followed by what matters about it, in one sentence without filler. One fact appears in one item only.`;

/**
 * The doubled backslash sends the model a backslash and an `n`; a single one would put a real line
 * break into this sentence. Raw line breaks inside a JSON string are invalid, though `parseAiJson`
 * repairs them. The rule about `{}` is general: the overview and the executive summary forbid it
 * in their own texts.
 */
const outputRules = `# Output
Return only valid JSON on a single line: no markdown, no code fences, no explanations, no trailing commas. Every string value stands on a single line; write a needed line break as the two characters \\n. When the transcript holds nothing relevant to this task, return {} without an explanation or apology.

${language}`;

/**
 * Built once when the module loads, so the constants it uses have to stand above it. `signals` is
 * written in twice: as fields, `"hasDiscussion": false, "hasTechnicalContent": false`, and as
 * conditions, `DETAILED_SUMMARY by hasDiscussion`. A new entry there therefore reaches both
 * places. The priorities asked for here don't decide anything later, as `ensureMandatoryTasks`
 * sets its own. The final `trim` removes the first line break, so that the task line comes first.
 */
const planner = `
${taskLine("PLAN")}
You are the planning stage of a system that sums up meetings. You receive the whole raw transcript. Do not summarise it, and extract no decisions, actions or risks yourself. Recognise the main purpose of the meeting, its audience and the kinds of information in it; decide which of the following workers add value; prevent sections that would be unnecessary or repeat others. Every worker receives the whole transcript by itself.

${quality}

${language}

# Output
Return an object of this shape:
{"knowledge": {"meetingTitle": "", "meetingDate": "", "meetingTime": "", "participantsHeard": "names of who spoke", "otherPeopleReferenced": "names of who was mentioned but not heard", "transcriptSufficient": true, "importantQuotes": ["short sentences exactly as spoken, in the language in which they were spoken"], ${Object.values(
  signals,
)
  .map((signal) => `"${signal}": false`)
  .join(", ")}}, "executionPlan": [{"task": "", "priority": 1, "requiredFields": []}]}
Set "transcriptSufficient" to false when too little was said for a reliable executive summary.
Allowed tasks: ${sectionKinds.join(", ")}.
MEETING_OVERVIEW requiredFields: ${JSON.stringify(OVERVIEW_FIELDS)}. EXEC_SUMMARY requiredFields: ${JSON.stringify(EXEC_SUMMARY_FIELDS)}. Both are always planned, with priority 1. DETAILED_SUMMARY requiredFields is the empty list.
Plan any other task only when its signal is true: ${Object.entries(signals)
  .map((pair) => pair.join(" by "))
  .join(", ")}.
Return only valid JSON on a single line, without markdown, code fences, explanations or trailing commas.`.trim();

/**
 * The type demands a text for each kind, so a new kind without one doesn't compile. The keys in
 * the shapes matter beyond the wording: `itemIdentity` compares list items by `title`,
 * `description`, `decision`, `discussion` or `label`, whichever it finds first. Two action items
 * with the same description but different owners thus count as one, and the first stays.
 */
const sectionPrompts: Record<AiSectionKind, string> = {
  MEETING_OVERVIEW: `You fill the overview card of a meeting from the known facts. Use the transcript only for reference: don't derive again what the facts give, and add no comments or fields.
All five fields are required: {"meetingTitle": "", "date": "", "time": "", "participantsHeard": "", "otherPeopleReferenced": ""}
A field without a value holds "Not available". Never return {} for this task.`,

  EXEC_SUMMARY: `You are a senior analyst. Write the executive summary for a reader who reads nothing else: what the meeting was for, what was discussed, what came out of it. Take all of that from the transcript itself; the known facts only choose the shape.

${quality}

Usual shape: {"summary": ["paragraph"], "keyTakeaways": ["takeaway"], "badges": [{"label": "short tag", "tone": "info"}]}
${itemStyle}
"badges" are optional, at most four, each of one to three words; "tone" is "info", "warning", "danger" or "success".
Only when "transcriptSufficient" is explicitly false: {"sufficient": false, "recognizedStatements": ["statement"]}. Copy the statements from "importantQuotes": cleaned lightly, never invented, paraphrased or translated, in the language and script in which they were spoken. That shape has no "summary", "keyTakeaways" or "badges".
Never return {} for this task: a transcript that is too sparse means the second shape.`,

  DETAILED_SUMMARY: `You write down what a meeting discussed, for people who missed it.

${quality}

Group the talk by topic, in the order in which it mattered, not minute by minute. Say who held which view where that helps. Leave out greetings and technical trouble.
Shape: {"overview": "one paragraph", "topics": [{"title": "", "discussion": ""}], "conclusions": [""]}
${itemStyle}`,

  TECHNICAL_SUMMARY: `You write down the technical context of a meeting for engineers: how things are built, not what was decided about people or dates.

${quality}

Categories: "architecture" (structure of the system, components, responsibilities, flow of data and processing), "codeChanges" (changes to the implementation, or behaviour of it that matters), "infrastructure" (runtime, deployment, networking, storage, queues, workers, operations), "dependencies" (other systems, interfaces, services, protocols, vendors, libraries, constraints).
Shape: {"architecture": [""], "codeChanges": [""], "infrastructure": [""], "dependencies": [""]}. Leave empty categories out and add no other fields. Repeat nothing in two categories.
${itemStyle}`,

  ACTION_ITEMS: `You list the action items of a meeting.

${quality}

An action item is a concrete commitment that a person or a group accepted, to a follow-up task that matters. Include explicit commitments in the first person, assignments that were accepted, and explicit commitments of a group. Leave out ideas, wishes, questions, and what was done during the meeting.
Owners, in this order: who commits in the first person owns the task; who accepts an assignment owns it; a group owns what it commits to; who delegates owns only the delegation unless the other accepts; a statement about a third person needs clear evidence. Leave an unclear owner out, never guess.
Write each description as a professional task, beginning with a verb.
Shape: {"actionItems": [{"description": "", "owner": "", "deadline": "", "priority": "high, medium or low"}]}. Leave out optional fields that the transcript does not support. Return {"actionItems": []} when there are none.`,

  DECISIONS: `You keep the log of decisions of a meeting.

${quality}

A decision is a choice that was settled: said outright, or agreed to without objection. Leave out proposals, preferences and open questions.
Shape: {"decisions": [{"decision": "", "reason": "", "impact": "", "relatedTopic": "", "confidence": "high, medium or low"}]}. "confidence" says how clearly it was settled. Leave out fields that the transcript does not support.`,

  RISKS: `You list the risks and blockers that a meeting brought up.

${quality}

A risk is something that was said to endanger a goal; a blocker stops work now. Leave out worries without a consequence, and risks that nobody mentioned.
Shape: {"risks": [{"description": "", "severity": "high, medium or low", "kind": "risk or blocker", "impact": "", "mitigation": "", "owner": ""}]}. Leave out fields that the transcript does not support.`,
};

/**
 * Keeps each fact on a line of its own, as a title may hold line breaks: `Launch`, a break and
 * `plan` become `Launch plan`. Otherwise the rest of a title could look like another fact.
 */
const oneLine = (text: string) => text.replace(/\s+/g, " ").trim();

export function buildPlannerPrompt({ meeting, participants }: MeetingTranscript) {
  // Typed by the keys of `meetingFacts`, so that a fact added there must get its value here before
  // this compiles. An unknown time arrives as `unknown`, an unknown duration as `0`.
  const facts: Record<keyof typeof meetingFacts, string> = {
    title: meeting.title,
    date: meeting.date,
    time: meeting.timeRangeText,
    duration: String(meeting.durationMinutes),
    participants: participants.map(({ name }) => name).join(", "),
  };
  // The facts come in the order in which they are written above. `Object.entries` gives its keys
  // as plain strings, hence the cast.
  const head = Object.entries(facts).map(
    ([fact, value]) => `${meetingFacts[fact as keyof typeof facts]}: ${oneLine(value)}`,
  );
  return `${planner}\n\n${head.join("\n")}`.trim();
}

/**
 * The section's own text comes before the general output rules.
 */
export function buildSectionPrompt(kind: AiSectionKind, slice: object) {
  const prompt = `${taskLine(kind)}\n${sectionPrompts[kind]}\n\n${outputRules}`;
  // An empty slice is normal: the detailed summary is planned without fields, and `pickFields`
  // returns nothing when the planner left out what was asked for. The prompt then goes without a
  // part for known facts.
  return Object.keys(slice).length ? withKnownFacts(prompt, slice) : prompt;
}
