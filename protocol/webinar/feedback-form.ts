/*
 * Reads a webinar's feedback form from stored data, builds the form a new webinar starts with, and
 * judges whether an answer fits its question. On reading, each question first gets its missing
 * values and clamped limits, and only then does `withComments` look at the whole list, so it can
 * rely on `type`, `label` and `locked` being there. `fits` uses the same limits as the reading, so
 * forms and answers are measured alike.
 */
import * as v from "valibot";
import { kept, number, text, textOr } from "./kept-fields.ts";

const feedbackTitle = "Webinar Feedback";
/**
 * Only a new form starts with this text. A stored form without a description falls back to an
 * empty one, unlike the title, which falls back to `feedbackTitle`.
 */
const feedbackDescription = "We value your feedback. Please take a moment to share your experience.";

/** The longest answers, in characters. */
export const answerLimits = { text: { usual: 250, most: 1000 }, textarea: { usual: 1000, most: 5000 } };
/**
 * `starsOf` rounds down and clamps to this range: 2 becomes 3 and 12 becomes 10. Zero and NaN
 * count as unset and give 5.
 */
export const starLimits = { usual: 5, least: 3, most: 10 };

export const isTextType = (type: string): type is keyof typeof answerLimits => type in answerLimits;

/** The limit, within the range for the question's kind. */
export function characterLimitOf(limit: unknown, type: string) {
  // A type that takes no text is measured by the range for "text", so there is a result for any
  // stored type.
  const { usual, most } = answerLimits[isTextType(type) ? type : "text"];
  // Numbers written as text count too: "6000" for a textarea gives 5000, and 0 gives 1. What
  // doesn't convert to a finite number gets the usual limit.
  const number = limit === undefined ? NaN : Number(limit);
  return Number.isFinite(number) ? Math.min(most, Math.max(1, Math.floor(number))) : usual;
}

/** The number of stars, within what is allowed, whatever was stored. */
const starsOf = (stars = starLimits.usual) =>
  Math.min(starLimits.most, Math.max(starLimits.least, Math.floor(stars) || starLimits.usual));

/**
 * The time alone would repeat for ids made in the same millisecond, as in `starterQuestions`. The
 * random characters tell those apart.
 */
const randomPart = () => `${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`;
export const newQuestionId = () => `fbq_${randomPart()}`;
export const newOptionId = () => `fbo_${randomPart()}`;

/**
 * `optional` covers a missing id, `fallback` an empty one or one that isn't text. The function
 * itself is passed on, not its result, so each question or option gets an id of its own.
 */
const idOr = (newId: () => string) => v.fallback(v.optional(v.pipe(v.string(), v.nonEmpty()), newId), newId);
/**
 * Stored flags needn't be booleans: 1 reads as true, and 0, null or a missing value as false.
 */
const truthy = v.pipe(
  v.optional(v.unknown(), false),
  v.transform((value) => Boolean(value)),
);

const feedbackOption = kept({ id: idOr(newOptionId), label: textOr("") });
export interface FeedbackOption extends v.InferOutput<typeof feedbackOption> {}

export const questionTypes = ["text", "textarea", "radio", "checkbox", "dropdown", "star_rating", "nps"] as const;
export type QuestionType = (typeof questionTypes)[number];

/** A stored question. What is missing gets its usual value. */
const feedbackQuestion = v.pipe(
  kept({
    id: idOr(newQuestionId),
    /** One of `questionTypes`. Of any other kind only the label shows. */
    type: v.pipe(
      textOr("text"),
      v.transform((type) => type || "text"),
    ),
    label: v.pipe(
      textOr(""),
      v.transform((label) => label || "Untitled Question"),
    ),
    required: truthy,
    placeholder: text,
    characterLimit: v.optional(v.unknown()),
    options: v.fallback(v.optional(v.array(feedbackOption)), undefined),
    maxRating: number,
    minLabel: text,
    maxLabel: text,
    /** Whether it can't be deleted. */
    locked: truthy,
  }),
  v.transform(({ characterLimit, maxRating, ...question }) => ({
    ...question,
    ...(isTextType(question.type) && { characterLimit: characterLimitOf(characterLimit, question.type) }),
    ...(question.type === "star_rating" || maxRating !== undefined ? { maxRating: starsOf(maxRating) } : {}),
  })),
);
/**
 * After reading, `characterLimit` is there only for the two text types, and `maxRating` for star
 * ratings or where a number was stored.
 */
export interface FeedbackQuestion extends v.InferOutput<typeof feedbackQuestion> {}

/**
 * Answers are compared with the labels, not the ids, so renaming an option makes earlier answers
 * to it stop fitting. A question without options accepts nothing.
 */
const isOption = ({ options }: FeedbackQuestion, answer: unknown) =>
  options?.some(({ label }) => label === answer) ?? false;
/**
 * `Number.isInteger` is false for text, so "4" doesn't fit where 4 does.
 */
const isBetween = (least: number, most: number, answer: unknown) =>
  Number.isInteger(answer) && Number(answer) >= least && Number(answer) <= most;
/**
 * The limit goes through `characterLimitOf` again, so a question that carries none is held to the
 * usual one. An empty text fits.
 */
const isText = ({ characterLimit, type }: FeedbackQuestion, answer: unknown) =>
  typeof answer === "string" && answer.length <= characterLimitOf(characterLimit, type);

/**
 * The record type demands an entry for each of `questionTypes`, so a new type won't compile until
 * its check is added here.
 */
const fitting: Record<QuestionType, (question: FeedbackQuestion, answer: unknown) => boolean> = {
  text: isText,
  textarea: isText,
  radio: isOption,
  dropdown: isOption,
  // An empty list fits, as `every` is true for it. Whether a question is required isn't looked at
  // here.
  checkbox: (question, answer) => Array.isArray(answer) && answer.every((choice) => isOption(question, choice)),
  star_rating: ({ maxRating }, answer) => isBetween(1, maxRating || starLimits.usual, answer),
  nps: (_question, answer) => isBetween(0, 10, answer),
};

/** Whether this can be an answer to the question. */
export function fits(question: FeedbackQuestion, answer: unknown) {
  // A stored type may be any text. Looking it up narrows it to a known one, and an unknown kind
  // takes no answer instead of calling a check that doesn't exist.
  const type = questionTypes.find((known) => known === question.type);
  return type !== undefined && fitting[type](question, answer);
}

const commentsLabel = "Any other comments or suggestions?";

/** A form always asks for comments, in a question that stays. Its id is the same wherever the form is read. */
function withComments(questions: FeedbackQuestion[]): FeedbackQuestion[] {
  // A form stored without `questions` ends up here too, since the config reads them as an empty
  // list.
  if (!questions.length)
    return [
      {
        id: "fbq_comments",
        type: "textarea",
        label: commentsLabel,
        required: false,
        locked: true,
        placeholder: "Share your thoughts...",
        characterLimit: answerLimits.textarea.usual,
      },
    ];
  // Any locked question is enough, whatever its type or label. This also leaves a form alone that
  // has been through here before.
  if (questions.some(({ locked }) => locked)) return questions;
  const comments = questions.find(
    ({ type, label }) => type === "textarea" && label.trim().toLowerCase() === commentsLabel.toLowerCase(),
  );
  // The filter compares objects, not labels, so only the first match moves to the front and a
  // second question with the same label keeps its place. Without a match the list stays as it is.
  return comments ? [{ ...comments, locked: true }, ...questions.filter((one) => one !== comments)] : questions;
}

/** What people are asked when they leave a webinar. */
export const feedbackFormConfig = kept({
  version: textOr("1.0"),
  title: textOr(feedbackTitle),
  description: textOr(""),
  createdAt: number,
  updatedAt: number,
  questions: v.pipe(
    v.optional(v.pipe(v.array(feedbackQuestion), v.maxLength(100, "Ask at most 100 questions")), () => []),
    v.transform(withComments),
  ),
});
export interface FeedbackFormConfig extends v.InferOutput<typeof feedbackFormConfig> {}

const optionsOf = (...labels: string[]) => labels.map((label) => ({ id: newOptionId(), label }));

/** The questions of a new form, with ids of their own each time. */
export const starterQuestions = (): FeedbackQuestion[] => [
  {
    id: newQuestionId(),
    type: "textarea",
    label: "What did you like, and what could be better?",
    placeholder: "Share your thoughts...",
    required: false,
    characterLimit: answerLimits.textarea.usual,
    locked: true,
  },
  {
    id: newQuestionId(),
    type: "star_rating",
    label: "How would you rate this webinar overall?",
    required: true,
    maxRating: starLimits.usual,
    locked: false,
  },
  {
    id: newQuestionId(),
    type: "radio",
    label: "Did the webinar meet your expectations?",
    required: true,
    options: optionsOf("Exceeded expectations", "Met expectations", "Below expectations"),
    locked: false,
  },
  {
    id: newQuestionId(),
    type: "checkbox",
    label: "Which topics were most valuable to you?",
    required: false,
    options: optionsOf("Technical content", "Practical examples", "Speaker expertise", "Questions and answers"),
    locked: false,
  },
  {
    id: newQuestionId(),
    type: "nps",
    label: "How likely are you to recommend this webinar to a colleague?",
    required: false,
    minLabel: "Not likely",
    maxLabel: "Extremely likely",
    locked: false,
  },
];

/** What a new webinar asks until its host opens the form. */
export const defaultFeedbackForm = (now = Date.now()): FeedbackFormConfig => ({
  version: "1.0",
  title: feedbackTitle,
  description: feedbackDescription,
  createdAt: now,
  updatedAt: now,
  questions: starterQuestions(),
});
