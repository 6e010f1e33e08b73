import * as v from "valibot";
import { eventNumber, shortText } from "./texts.ts";

export const answerLetters = ["A", "B", "C", "D"] as const;
export type AnswerLetter = (typeof answerLetters)[number];

type Options = Readonly<Partial<Record<`option${AnswerLetter}`, string | null | undefined>>>;
/** A question's or an option's text as it is stored: without spaces around it, and with a capital. */
export function tidied(written: string) {
  const [first = "", ...rest] = written.trim();
  return first.toLocaleUpperCase() + rest.join("");
}

export const pictureOf = (letter: AnswerLetter) => `option${letter}` as const;
export const optionOf = (question: Options, letter: AnswerLetter) => question[`option${letter}`] ?? "";

/** Where a question may have a picture or its video. */
export const mediaSlots = ["questionText", "questionTextVideo", "optionA", "optionB", "optionC", "optionD"] as const;
export type MediaSlot = (typeof mediaSlots)[number];

/** A moment of a video, to the second. */
export const clipTime = v.pipe(v.string(), v.regex(/^([01]\d|2[0-3]):[0-5]\d:[0-5]\d$/, "Write a time as 00:01:30"));

const available = v.optional(v.union([v.boolean(), v.picklist([0, 1])]));
/** The files that the platform has. */
const media = {
  isQuestionImageAvailable: available,
  isQuestionVideoAvailable: available,
  isOptionAImageAvailable: available,
  isOptionBImageAvailable: available,
  isOptionCImageAvailable: available,
  isOptionDImageAvailable: available,
};
type Media = { readonly [N in keyof typeof media]?: unknown };
export const mediaFlags = {
  questionText: "isQuestionImageAvailable",
  questionTextVideo: "isQuestionVideoAvailable",
  optionA: "isOptionAImageAvailable",
  optionB: "isOptionBImageAvailable",
  optionC: "isOptionCImageAvailable",
  optionD: "isOptionDImageAvailable",
} satisfies Record<MediaSlot, keyof Media>;
export const hasMedia = (question: Media, slot: MediaSlot) => Boolean(question[mediaFlags[slot]]);

const optionText = (needed: string) =>
  v.pipe(v.string(), v.trim(), v.nonEmpty(needed), v.maxLength(200, "Use at most 200 letters for an option"));
const oneMoreOption = v.nullish(
  v.pipe(v.string(), v.trim(), v.maxLength(200, "Use at most 200 letters for an option")),
);

/** A question as its host writes and plays it. */
const written = {
  questionText: v.pipe(
    v.string(),
    v.trim(),
    v.nonEmpty("Write a question"),
    v.maxLength(600, "Use at most 600 letters for a question"),
  ),
  optionA: optionText("Write option A"),
  optionB: optionText("Write option B"),
  optionC: oneMoreOption,
  optionD: oneMoreOption,
  correctOption: v.picklist(answerLetters, "Choose the correct option"),
  /** Milliseconds to answer. Forms write them as text. */
  time: v.pipe(
    v.union([v.number(), shortText(20)]),
    v.transform(Number),
    v.multipleOf(1000, "Choose an answer time"),
    v.minValue(1000, "Choose an answer time"),
    v.maxValue(600_000, "Choose an answer time"),
  ),
  ...media,
  /** "local" for a file, "m3u8" for a stream behind the link in `questionVideo`. */
  questionVideoMediaType: v.nullish(v.picklist(["local", "m3u8"])),
  questionVideo: v.nullish(shortText(2000)),
  /** The part of the video that is shown. */
  startTimeDuration: v.nullish(clipTime),
  endTimeDuration: v.nullish(clipTime),
  /** Its number in the shared bank, if it was drawn from there. */
  questionDBId: v.nullish(v.number()),
};

/** `eventId` is the event's number. `triviaType` is "normal" for the host's questions, "random" for the platform's. */
const place = { eventId: eventNumber, triviaType: v.picklist(["normal", "random"]) };
const questionId = shortText(100);

export const newQuestion = v.object({ ...place, ...written });
export const triviaQuestion = v.object({ questionId, ...place, ...written });
export type NewQuestion = v.InferOutput<typeof newQuestion>;
export interface TriviaQuestion extends v.InferOutput<typeof triviaQuestion> {}

/** A question as players see it: never with its answer, and without options until they are revealed. */
export const shownQuestion = v.object({
  questionId,
  questionText: v.string(),
  optionA: v.string(),
  optionB: v.string(),
  optionC: v.string(),
  optionD: v.string(),
  time: v.number(),
  ...media,
  /** For people who play alone, and so play the video themselves: its part, and its address if it is a stream. */
  clip: v.optional(v.pick(v.object(written), ["questionVideo", "startTimeDuration", "endTimeDuration"])),
});
export interface ShownQuestion extends v.InferOutput<typeof shownQuestion> {}

/** A question for people who play alone: everything is there at once, and nobody plays them the video. */
export function forLonePlayer(question: TriviaQuestion): ShownQuestion {
  const { questionVideo, startTimeDuration, endTimeDuration } = question;
  const hasVideo = hasMedia(question, "questionTextVideo");
  return {
    ...withoutAnswer(question, true),
    ...(hasVideo && { clip: { questionVideo, startTimeDuration, endTimeDuration } }),
  };
}

export function withoutAnswer(question: TriviaQuestion, hasOptions: boolean): ShownQuestion {
  const option = (letter: AnswerLetter) => (hasOptions ? optionOf(question, letter) : "");
  const { questionId, questionText, time } = question;
  const shownSlots = mediaSlots.filter(
    (slot) => hasMedia(question, slot) && (hasOptions || !slot.startsWith("option")),
  );
  return {
    questionId,
    questionText,
    optionA: option("A"),
    optionB: option("B"),
    optionC: option("C"),
    optionD: option("D"),
    time,
    ...Object.fromEntries(shownSlots.map((slot) => [mediaFlags[slot], true])),
  };
}
