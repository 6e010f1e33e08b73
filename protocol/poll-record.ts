import * as v from "valibot";
import { between, eventNumber, shortText } from "./texts.ts";

export const pollLetters = [..."ABCDEFGHIJKLMNOPQRST"] as PollLetter[];
export type PollLetter =
  | ("A" | "B" | "C" | "D" | "E" | "F" | "G" | "H" | "I" | "J")
  | ("K" | "L" | "M" | "N" | "O" | "P" | "Q" | "R" | "S" | "T");
export const pollLetter = v.picklist(pollLetters, "This poll has no such option");

export type OptionKey = `option${PollLetter}`;
export const optionKey = (letter: PollLetter): OptionKey => `option${letter}`;
const optionKeys = pollLetters.map(optionKey);

export const pollLimits = { question: 150, option: 30 };

const options = <Text extends v.GenericSchema>(text: Text) =>
  Object.fromEntries(optionKeys.map((key) => [key, text])) as Record<OptionKey, Text>;

/** One poll as the platform stores it. Options that it doesn't have are empty or absent. */
export const pollQuestionBank = v.object({
  pollId: v.nullish(v.union([v.number(), shortText(100)])),
  questionText: v.string(),
  ...options(v.nullish(v.string())),
  /** The event's number. */
  eventId: v.nullish(v.string()),
  /** "Public" or "Private". */
  pollType: v.nullish(v.string()),
  /** A `PollPlacement` as JSON, or empty. */
  configuration: v.nullish(v.string()),
});
export interface PollQuestionBank extends v.InferOutput<typeof pollQuestionBank> {}

const short = (most: number, what: string) =>
  v.pipe(v.nullish(v.string(), ""), v.trim(), v.maxLength(most, `Use at most ${String(most)} letters for ${what}`));
const option = short(pollLimits.option, "an option");
const optionNeeded = v.pipe(option, v.nonEmpty("Please enter the option"));

/** A poll as somebody sends it. */
export const writtenPoll = v.object({
  ...pollQuestionBank.entries,
  eventId: v.nullish(eventNumber),
  questionText: v.pipe(short(pollLimits.question, "a question"), v.nonEmpty("Please enter the question")),
  ...options(option),
  optionA: optionNeeded,
  optionB: optionNeeded,
  pollType: v.nullish(v.pipe(v.string(), v.regex(/^(public|private)$/i, "A poll is public or private"))),
  configuration: v.nullish(shortText(1000)),
});

/** The letters of the options that a poll has. A and B always exist. */
export const lettersOf = (poll: PollQuestionBank) =>
  pollLetters.filter((letter) => letter === "A" || letter === "B" || poll[optionKey(letter)]);

/** Whether only hosts and presenters learn who chose what. */
export const isPrivate = ({ pollType }: PollQuestionBank) => pollType?.toLowerCase() === "private";

const placed = between(-10_000, 10_000);
/** Where a poll is drawn over a stream and on a web site: offsets in pixels, width in percent. */
export const pollPlacement = v.object({
  leftMarginPlayoutPoll: placed,
  topMarginPlayoutPoll: placed,
  widthPlayoutPoll: placed,
  leftMarginWebsitePoll: placed,
  topMarginWebsitePoll: placed,
  widthWebsitePoll: placed,
});
export interface PollPlacement extends v.InferOutput<typeof pollPlacement> {}

export const defaultPlacement: PollPlacement = {
  leftMarginPlayoutPoll: 0,
  topMarginPlayoutPoll: 682,
  widthPlayoutPoll: 82.6,
  leftMarginWebsitePoll: 0,
  topMarginWebsitePoll: 430,
  widthWebsitePoll: 100,
};

const placementText = v.pipe(v.string(), v.parseJson(), pollPlacement);

/** The placement that a poll's `configuration` holds, or null if it can't be read. */
export function placementOf(configuration: string | null | undefined): PollPlacement | null {
  const read = v.safeParse(placementText, configuration);
  return read.success ? read.output : null;
}
