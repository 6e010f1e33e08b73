import * as v from "valibot";
import { anyId, between, shortText } from "../texts.ts";
import { answerLetters, shownQuestion } from "../trivia-question.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { playedQuestions } from "./trivia.ts";

const letter = v.picklist(answerLetters);
/** In milliseconds. */
const time = between(0, 1e9);

/** A player in the standings. */
const campusRow = v.object({
  peerId: v.string(),
  peerName: v.string(),
  /** Right answers; null where there are some and their number isn't told. */
  totalScore: v.nullable(v.number()),
  totalTime: time,
});
export interface CampusRow extends v.InferOutput<typeof campusRow> {}
const leaderBoard = { leaderBoardData: v.array(campusRow) };

/** How a player answered one question. */
const campusAnswer = v.object({
  peerName: v.string(),
  /** Tells people of one name apart: the email address, where there is one. */
  identifier: v.string(),
  selectedAnswer: v.picklist([...answerLetters, ""]),
  isCorrectAnswer: v.boolean(),
  time,
  totalScore: v.number(),
  totalTime: time,
});
export interface CampusAnswer extends v.InferOutput<typeof campusAnswer> {}
/** A question's text, then the answers of all players, who have the same place in every row. */
const campusResult = v.tupleWithRest([v.string()], campusAnswer);
export type CampusResult = v.InferOutput<typeof campusResult>;

const questions = { allQuestions: v.array(shownQuestion) };
const tabSwitch = v.object({ isTriviaTabSwitch: v.boolean() });

/** A game in which everybody answers all questions alone, at their own pace, within one time for all of them. */
export const campusTrivia = {
  requests: {
    /** What will be played, with its answers. */
    campusTriviaQuestions: requestUpTo({ letters: 500_000 })(v.object(playedQuestions)),
    /** Players get the questions when the next game begins. */
    distributeQuestionsToAll: request(v.object({ distributeQuestionsToAllFlag: v.boolean() })),
    /** My last choice counts, until I leave the question. The room measures the time itself. */
    submitAnswerForCampusTrivia: request(v.object({ selectedOption: letter, questionId: anyId, time })),
    /** I leave this question for the next one; after the last one I am done. */
    submitProgressForCampusTrivia: request(v.object({ lastQuestionId: anyId, time })),
    getlastProgressOfCampusTrivia: request(
      nothing,
      v.object({
        ...questions,
        totalTime: time,
        remainingTime: time,
        /** As large as the number of questions when I am done. */
        questionIndex: v.number(),
        /** What I have chosen for the current question. */
        answerValue: v.picklist([...answerLetters, ""]),
      }),
    ),
    /** I have left the tab too often. */
    TriviaTabSwitch: request(v.object({ lastQuestionId: between(-1, 1000) })),
    /** The room knows who is done, whatever a page says. */
    remainsToCompleteCampusTrivia: request(v.object({ email: shortText(320) })),
    getCampusTriviaLeaderboardData: request(nothing, nothing, leaderBoard),
    downloadLeaderBoardOfCampusTrivia: request(nothing, nothing, { leaderBoardData: v.array(campusResult) }),
  },
  notifications: {
    campusTriviaQuestions: v.object({ starttriviaquestionbank: questions.allQuestions, totalTime: time }),
    getCampusTriviaLeaderboardData: v.object(leaderBoard),
    /** The names of those who still play, of so many. */
    remainsToCompleteCampusTrivia: v.object({
      remainsToCompleteCampusTrivia: v.array(v.string()),
      playersCount: v.number(),
    }),
    TriviaTabSwitch: v.object({ triviaTabSwitch: tabSwitch }),
  },
  snapshot: {
    campusTriviaData: v.nullable(v.object({ startedAt: v.number(), totalTime: time, questionsCount: v.number() })),
    /** I was sent out for it. */
    switchTriviaTab: v.nullable(tabSwitch),
  },
};
