import * as v from "valibot";
import { eventNumber, shortText } from "./texts.ts";

export const answerLetters = ["A", "B", "C", "D"] as const;
export type AnswerLetter = (typeof answerLetters)[number];

type Options = Readonly<Partial<Record<`option${AnswerLetter}`, string | null | undefined>>>;
export const optionOf = (question: Options, letter: AnswerLetter) => question[`option${letter}`] ?? "";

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
  /** To answer, in milliseconds: a text where a form wrote it. */
  time: v.pipe(
    v.union([v.number(), shortText(20)]),
    v.transform(Number),
    v.multipleOf(1000, "Choose an answer time"),
    v.minValue(1000, "Choose an answer time"),
    v.maxValue(600_000, "Choose an answer time"),
  ),
};

/** `eventId` is the event's number. Of the host's own questions the type is "normal". */
const place = { eventId: eventNumber, triviaType: v.picklist(["normal", "random"]) };
const questionId = shortText(100);

export const newQuestion = v.object({ ...place, ...written });
export const triviaQuestion = v.object({ questionId, ...place, ...written });
export type NewQuestion = v.InferOutput<typeof newQuestion>;
export interface TriviaQuestion extends v.InferOutput<typeof triviaQuestion> {}

/** A question as players see it: never with its answer, and without its options until they are revealed. */
export const shownQuestion = v.object({
  questionId,
  questionText: v.string(),
  optionA: v.string(),
  optionB: v.string(),
  optionC: v.string(),
  optionD: v.string(),
  time: v.number(),
});
export interface ShownQuestion extends v.InferOutput<typeof shownQuestion> {}

export function withoutAnswer(question: TriviaQuestion, hasOptions: boolean): ShownQuestion {
  const option = (letter: AnswerLetter) => (hasOptions ? optionOf(question, letter) : "");
  const { questionId, questionText, time } = question;
  return {
    questionId,
    questionText,
    optionA: option("A"),
    optionB: option("B"),
    optionC: option("C"),
    optionD: option("D"),
    time,
  };
}
