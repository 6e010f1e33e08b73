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
  /** The number of right answers; null where somebody has some, but the number isn't told. */
  totalScore: v.nullable(v.number()),
  totalTime: time,
});
export interface CampusRow extends v.InferOutput<typeof campusRow> {}
const leaderBoard = { leaderBoardData: v.array(campusRow) };

/** How a player answered one question. */
const campusAnswer = v.object({
  peerName: v.string(),
  /** An id that tells people of the same name apart: their email address, if there is one. */
  identifier: v.string(),
  selectedAnswer: v.picklist([...answerLetters, ""]),
  isCorrectAnswer: v.boolean(),
  time,
  totalScore: v.number(),
  totalTime: time,
});
export interface CampusAnswer extends v.InferOutput<typeof campusAnswer> {}
/** A question's text, and then the answers of all players, in the same order in every row. */
const campusResult = v.tupleWithRest([v.string()], campusAnswer);
export type CampusResult = v.InferOutput<typeof campusResult>;

const questions = { allQuestions: v.array(shownQuestion) };
const tabSwitch = v.object({ isTriviaTabSwitch: v.boolean() });

/** A game in which everybody answers all questions alone, at their own pace, within one time for all of them. */
export const campusTrivia = {
  requests: {
    /** The questions of the next game, with their answers. */
    campusTriviaQuestions: requestUpTo({ letters: 500_000 })(v.object(playedQuestions)),
    /** Whether players get the questions when the next game begins. */
    distributeQuestionsToAll: request(v.object({ distributeQuestionsToAllFlag: v.boolean() })),
    /** Chooses an answer. The last choice counts until I leave the question. The room measures the time itself. */
    submitAnswerForCampusTrivia: request(v.object({ selectedOption: letter, questionId: anyId, time })),
    /** Leaves this question for the next one. After the last one I am done. */
    submitProgressForCampusTrivia: request(v.object({ lastQuestionId: anyId, time })),
    getlastProgressOfCampusTrivia: request(
      nothing,
      v.object({
        ...questions,
        totalTime: time,
        remainingTime: time,
        /** The current question. As large as the number of questions when I am done. */
        questionIndex: v.number(),
        /** What I have chosen for the current question. */
        answerValue: v.picklist([...answerLetters, ""]),
      }),
    ),
    /** Tells that I have left the tab too often. */
    TriviaTabSwitch: request(v.object({ lastQuestionId: between(-1, 1000) })),
    /** The room knows by itself who is done, whatever a page says. */
    remainsToCompleteCampusTrivia: request(v.object({ email: shortText(320) })),
    getCampusTriviaLeaderboardData: request(nothing, nothing, leaderBoard),
    downloadLeaderBoardOfCampusTrivia: request(nothing, nothing, { leaderBoardData: v.array(campusResult) }),
  },
  notifications: {
    campusTriviaQuestions: v.object({ starttriviaquestionbank: questions.allQuestions, totalTime: time }),
    getCampusTriviaLeaderboardData: v.object(leaderBoard),
    /** The names of people who still play, and how many play in all. */
    remainsToCompleteCampusTrivia: v.object({
      remainsToCompleteCampusTrivia: v.array(v.string()),
      playersCount: v.number(),
    }),
    TriviaTabSwitch: v.object({ triviaTabSwitch: tabSwitch }),
  },
  snapshot: {
    campusTriviaData: v.nullable(v.object({ startedAt: v.number(), totalTime: time, questionsCount: v.number() })),
    /** Set when I was put out of the game for leaving the tab. */
    switchTriviaTab: v.nullable(tabSwitch),
  },
};
