import * as v from "valibot";
import { flag } from "../enumerations.ts";
import { count, ofRows, rowsAfter } from "../texts.ts";
import { answerLimits } from "../webinar/feedback-form.ts";
import { anyone, signedIn } from "./call.ts";

const eventId = v.number();
const longestAnswer = answerLimits.textarea.most;

const feedbackAnswer = v.object({
  questionId: v.pipe(v.string(), v.maxLength(100)),
  /** The question as it stood when it was answered. */
  questionLabel: v.pipe(v.string(), v.maxLength(1000)),
  questionType: v.pipe(v.string(), v.maxLength(50)),
  answer: v.union([
    v.pipe(v.string(), v.maxLength(longestAnswer, `Use at most ${String(longestAnswer)} letters in an answer`)),
    count(1000),
    v.pipe(v.array(v.pipe(v.string(), v.maxLength(1000))), v.maxLength(100)),
  ]),
});
export interface FeedbackAnswer extends v.InferOutput<typeof feedbackAnswer> {}

const feedbackSubmission = v.object({
  eventId,
  attendeeName: v.pipe(v.string(), v.maxLength(200)),
  attendeeEmail: v.pipe(v.string(), v.maxLength(254)),
  responses: v.pipe(v.array(feedbackAnswer), v.maxLength(100)),
});
export interface FeedbackSubmission extends v.InferOutput<typeof feedbackSubmission> {}

const storedFeedback = v.object({
  ...feedbackSubmission.entries,
  feedbackId: v.number(),
  /** Milliseconds since 1970. */
  submittedAt: v.number(),
});
export interface StoredFeedback extends v.InferOutput<typeof storedFeedback> {}

export const feedbackCalls = {
  /** What the page that people see after leaving needs to know of their event. */
  getPublicEventConfig: anyone(
    "POST /event/getPublicEventConfig",
    { eventId },
    {
      event: v.object({
        isPaid: v.nullish(flag),
        isWebinarMode: v.nullish(flag),
        feedbackFormConfig: v.nullish(v.string()),
        /** Whether people who left by mistake can go back. */
        isRunning: v.optional(v.boolean(), false),
      }),
    },
    { forAll: true },
  ),
  submitAttendeeFeedback: anyone(
    "POST /webinar/submitFeedback",
    {
      accessCode: v.pipe(v.string(), v.trim(), v.maxLength(100)),
      feedback: feedbackSubmission,
      /** A random id, the same for each try: answers that are sent again count once. */
      sendingId: v.optional(v.pipe(v.string(), v.maxLength(100))),
    },
    {},
    { mostBytes: 500_000 },
  ),
  /** How many people have registered, and how many have said what they think. */
  getPeopleCounts: signedIn(
    "GET /webinar/getPeopleCounts/:eventId",
    { eventId },
    { registered: v.number(), answered: v.number() },
  ),
  /** Called by the webinar's host. */
  getFeedback: signedIn(
    "GET /webinar/getFeedback/:eventId",
    { eventId, ...rowsAfter },
    { data: v.array(storedFeedback), ...ofRows },
  ),
};
