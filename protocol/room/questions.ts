import * as v from "valibot";
import { count, withoutGaps } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { newsOf } from "./news.ts";
import { type PeerRecord, shortId } from "./peer-record.ts";

const typed = (what: string) =>
  v.pipe(
    v.string(),
    v.trim(),
    withoutGaps,
    v.nonEmpty(`Write your ${what} first`),
    v.maxLength(2000, `Write a shorter ${what}: it has more than 2000 letters`),
  );
const id = v.pipe(v.string(), v.maxLength(64));

/** Written by the room, whatever the page says. Both are empty where their reader may not know who it was. */
const writer = { peerId: v.string(), peerName: v.string(), time: v.number() };

const question = v.object({
  ...writer,
  questionText: v.string(),
  isprivately: v.boolean(),
  isAnonymous: v.boolean(),
  answeredinLive: v.boolean(),
  isHighlighted: v.boolean(),
});
const answer = v.object({ ...writer, answerText: v.string(), isprivately: v.boolean() });
const comment = v.object({ ...writer, commentText: v.string() });
export interface WebinarQuestion extends v.InferOutput<typeof question> {}
export interface WebinarAnswer extends v.InferOutput<typeof answer> {}
export interface WebinarComment extends v.InferOutput<typeof comment> {}

/** A question with all that belongs to it. */
export const webinarQaItem = v.object({
  id,
  question,
  answers: v.array(answer),
  comments: v.array(comment),
  /** So many votes: whose they are is nobody's business. */
  upVote: v.number(),
  isDissmissed: v.boolean(),
});
export interface WebinarQaItem extends v.InferOutput<typeof webinarQaItem> {}

const list = v.array(webinarQaItem);
const changed = v.object({ allQuestionAndAnswerList: list });

/** What the audience may see and do. Either all questions are shown or those with an answer. */
export const webinarQaSettings = v.object({
  displayAnswredQuestion: v.boolean(),
  displayAllQuestion: v.boolean(),
  displayComments: v.boolean(),
  displayupVotes: v.boolean(),
  displayQuestionAnonymous: v.boolean(),
});
export interface WebinarQaSettings extends v.InferOutput<typeof webinarQaSettings> {}

export const firstQaSettings: WebinarQaSettings = {
  displayAnswredQuestion: true,
  displayAllQuestion: false,
  displayComments: false,
  displayupVotes: false,
  displayQuestionAnonymous: false,
};

const questionId = { questionId: id };
const longRequest = requestUpTo({ letters: 5000 });

export const questions = {
  requests: {
    submitQuestionAttendees: longRequest(
      v.object({
        questionAndAnswer: v.object({
          question: v.object({
            questionText: typed("question"),
            isprivately: v.boolean(),
            isAnonymous: v.boolean(),
          }),
        }),
        qaAction: v.literal("askQuestion"),
      }),
    ),
    submitAnswerAttendees: longRequest(
      v.variant("qaAction", [
        v.object({
          qaAction: v.literal("TypeAnswer"),
          ...questionId,
          answer: v.object({ answerText: typed("answer"), isprivately: v.boolean() }),
          /** How often it had been answered when this answer was sent: nobody answers over another one unawares. */
          timesAnswered: count(1e6),
        }),
        v.object({
          qaAction: v.literal("questionComment"),
          ...questionId,
          answer: v.object({ commentText: typed("comment") }),
        }),
        v.object({
          qaAction: v.picklist(["answerLive", "dismissQuestion", "restoreQuestion", "deleteQuestion"]),
          ...questionId,
        }),
      ]),
    ),
    /** Gives my vote, or takes it back. Answered with the question's votes, and whether mine is among them. */
    upVoteQuestion: request(
      v.object({ peerId: shortId, ...questionId }),
      v.object({ upVote: webinarQaItem.entries.upVote, isMine: v.boolean() }),
    ),
    questionandAnsweredSettings: request(v.object({ hostSettingsPanel: webinarQaSettings })),
    /** One question at most stands on all screens. */
    manageQuestionHighlighted: request(v.object({ ...questionId, highlighted: v.boolean() })),
  },
  notifications: {
    /** What all of the audience may see, or all there is for those who answer: for who has just become one of them. */
    submitQuestionAttendeesChanged: changed,
    /** What is new in it. */
    questionsChanged: newsOf(webinarQaItem),
    /** The questions that I asked, as only I see them. */
    myQuestionsChanged: changed,
    questionandAnsweredSettings: v.object({ hostSettingsPanel: webinarQaSettings }),
  },
  snapshot: {
    /** As everybody sees them, or all who answer. */
    allQuestionAndAnswerList: list,
    /** Those that I asked, as only I see them. */
    myQuestionAndAnswerList: list,
    /** The ids of those that I voted for. */
    votedQuestions: v.array(id),
    hostSettingsPanel: webinarQaSettings,
  },
};

/** Who answers questions. The others ask them. */
export const answersQuestions = ({ isHost, isWebinarPresenter }: Pick<PeerRecord, "isHost" | "isWebinarPresenter">) =>
  isHost || isWebinarPresenter;

/** Answers in writing, and one for an answer by word. */
export const timesAnswered = ({ question, answers }: Pick<WebinarQaItem, "question" | "answers">) =>
  answers.length + Number(question.answeredinLive);
