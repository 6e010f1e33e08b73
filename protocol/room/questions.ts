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

/** The writer, filled in by the room. Both are empty for readers who may not know who it was. */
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

/** A question with all that belongs to it. */
export const webinarQaItem = v.object({
  id,
  question,
  answers: v.array(answer),
  comments: v.array(comment),
  /** The number of votes. Nobody learns whose they are. */
  upVote: v.number(),
  isDissmissed: v.boolean(),
});
export interface WebinarQaItem extends v.InferOutput<typeof webinarQaItem> {}

const list = v.array(webinarQaItem);
const changed = v.object({ allQuestionAndAnswerList: list });

/** What the audience may see and do. It sees either all questions or only answered ones. */
const webinarQaSettings = v.object({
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
          /** How many answers there were when this one was sent, so that nobody answers over another one unawares. */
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
    /** Gives my vote, or takes it back. The answer has the question's votes, and whether mine is among them. */
    upVoteQuestion: request(
      v.object({ peerId: shortId, ...questionId }),
      v.object({ upVote: webinarQaItem.entries.upVote, isMine: v.boolean() }),
    ),
    questionandAnsweredSettings: request(v.object({ hostSettingsPanel: webinarQaSettings })),
    /** Shows a question on all screens, or takes it off. There is one at most. */
    manageQuestionHighlighted: request(v.object({ ...questionId, highlighted: v.boolean() })),
  },
  notifications: {
    /** The whole list, for people who have just begun or stopped answering questions. */
    submitQuestionAttendeesChanged: changed,
    /** What is new in the list that people share. */
    questionsChanged: newsOf(webinarQaItem),
    /** The questions that I asked, as only I see them. */
    myQuestionsChanged: changed,
    questionandAnsweredSettings: v.object({ hostSettingsPanel: webinarQaSettings }),
  },
  snapshot: {
    /** The list that people share: the audience's, or that of people who answer. */
    allQuestionAndAnswerList: list,
    /** The questions that I asked, as only I see them. */
    myQuestionAndAnswerList: list,
    /** The ids of questions that I voted for. */
    votedQuestions: v.array(id),
    hostSettingsPanel: webinarQaSettings,
  },
};

/** Whether somebody answers questions. All others ask them. */
export const answersQuestions = ({ isHost, isWebinarPresenter }: Pick<PeerRecord, "isHost" | "isWebinarPresenter">) =>
  isHost || isWebinarPresenter;

/** The number of written answers, and one more for an answer by word. */
export const timesAnswered = ({ question, answers }: Pick<WebinarQaItem, "question" | "answers">) =>
  answers.length + Number(question.answeredinLive);
