/**
 * What a platform without a chat service reads in the prompts that ask for a summary. The first line says what is
 * wanted, the beginning of the plan's prompt describes the meeting, and known facts stand at the end.
 */
export type PromptTask = "PLAN" | "MEETING_OVERVIEW" | "EXEC_SUMMARY" | (string & {});

export const taskLine = (task: PromptTask) => `Task: ${task}`;
export const taskOf = (prompt: string): PromptTask => /^Task: (\w+)/.exec(prompt)?.[1] ?? "";

export const meetingFacts = {
  title: "Meeting title",
  date: "Date",
  time: "Time",
  duration: "Duration in minutes",
  participants: "Participants",
} as const;
export const factOf = (prompt: string, fact: keyof typeof meetingFacts) =>
  prompt.match(new RegExp(`^${meetingFacts[fact]}: (.*)$`, "m"))?.[1] ?? "";

const lead = "Known facts about this meeting, as JSON:";
export const withKnownFacts = (prompt: string, facts: object) => `${prompt}\n${lead}\n${JSON.stringify(facts)}`;
export function knownFactsOf(prompt: string): Readonly<Record<string, unknown>> {
  const start = prompt.indexOf(lead);
  try {
    return start < 0 ? {} : ((JSON.parse(prompt.slice(start + lead.length)) ?? {}) as Record<string, unknown>);
  } catch {
    return {};
  }
}

/** One line of the conversation. The first colon ends the name. */
export const spokenLine = (time: string, speaker: string, text: string) =>
  `[${time}] ${speaker.replaceAll(":", "")}: ${text}`;
export const readSpokenLine = (line: string) => {
  const [, time = "", speaker = "", text = ""] = /^\[([\d:]+)\] (.*?): ([^]*)$/.exec(line) ?? [];
  return text ? { time, speaker, text } : null;
};
