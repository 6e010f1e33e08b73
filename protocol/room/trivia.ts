import * as v from "valibot";
import { TriviaRole } from "../enumerations.ts";
import { anyId, between, count, instant, shortList, shortText } from "../texts.ts";
import { triviaMode } from "../trivia-phase.ts";
import { answerLetters, shownQuestion, triviaQuestion } from "../trivia-question.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

const letter = v.picklist(answerLetters);
const letterOrNone = v.picklist([...answerLetters, ""]);
/** A question's index in the played list. */
const index = count(1000);

/** What a group has chosen, and who in it chose last. */
const triviaAnswer = v.object({
  peerId: anyId,
  peerName: shortText(200),
  groupId: v.nullable(shortId),
  answerValue: letterOrNone,
  questionId: index,
});
export interface TriviaAnswer extends v.InferOutput<typeof triviaAnswer> {}

/** A group in the standings, which count the questions whose time is over. */
const leaderboardRow = v.object({
  key: shortId,
  value: v.object({
    /** The rank, beginning with 1. */
    index: v.number(),
    groupName: v.string(),
    names: v.array(v.string()),
    correctAnswer: v.number(),
    questionInCorrectAnswer: v.number(),
    attemptedQuestion: v.number(),
    totalQuestion: v.number(),
    /** Seconds that all right answers took together. */
    answergiventime: v.number(),
  }),
});
export interface LeaderboardRow extends v.InferOutput<typeof leaderboardRow> {}
const leaderboardRows = v.array(leaderboardRow);

/** People of a group who have stopped playing. */
const leftPlayers = v.array(
  v.object({ key: shortId, value: v.object({ stopplayingplayersnames: v.array(v.string()) }) }),
);

/** A group's answer to one question. */
const questionResult = v.object({
  id: index,
  ...shownQuestion.entries,
  correctAnswer: letter,
  selectedAnswer: letterOrNone,
  peerName: v.string(),
  /** In milliseconds. */
  answerGivenTime: v.number(),
});
export interface TriviaQuestionResult extends v.InferOutput<typeof questionResult> {}
const resultsOfGroups = v.record(shortId, v.array(questionResult));

/** The questions with their answers, only for the trivia host. */
const hostData = v.object({ starttriviaquestionbank: v.array(triviaQuestion) });
/** One entry for each question, with only the current one filled in. */
const shownQuestions = v.object({ starttriviaquestionbank: v.array(v.nullable(shownQuestion)) });

/** The questions with which a game begins. */
export const playedQuestions = {
  starttriviaquestionbank: v.pipe(shortList(triviaQuestion, 500), v.nonEmpty("Write a question first")),
};

const modeStatus = v.object({ triviaMode });
const indexStatus = v.object({ startParticipantQuestionIndexStatus: index });
const leaderboardStatus = v.object({ participantLeaderboardStatus: v.boolean() });
const menuStatus = v.object({ backToMainMenuStatus: v.boolean() });
const exitStatus = v.object({ exitTriviaStatus: v.boolean() });
/** Whether the question's video plays for everybody. Its host sends it. */
const streamStatus = v.object({ streamParticipantStatus: v.boolean() });
const optionsStatus = v.object({ revealOptionsStatus: v.boolean() });

export const trivia = {
  requests: {
    /** Begins or ends a game. Its host stands alone meanwhile: the room sees to that, and gives back what it took. */
    startTrivia: request(v.object({ triviaStatus: v.boolean(), participantstatus: v.boolean() })),
    startQuestion: requestUpTo({ letters: 500_000 })(v.object(playedQuestions)),
    setTriviaMode: request(modeStatus),
    startParticipantQuestionIndex: request(indexStatus),
    sendStreamParticipant: request(streamStatus),
    revealOptions: request(optionsStatus),
    startParticipantTime: request(v.object({ startParticipantTimeStatus: v.boolean() })),
    /** With any letter, shows the right answer as the room knows it; without one, takes it off the screens. */
    setParticipantCorrectAnswer: request(
      v.object({ participantCorrectAnswer: letterOrNone, groupBorderDisplayStatus: v.boolean() }),
    ),
    /** Answers a question. The room knows who answers, and for which group; `answeredAt` is the time by its clock. */
    QuestionAnswerProducersByPeerIdGroupIdCase: request(
      v.object({
        ...triviaAnswer.entries,
        questionTime: shortText(20),
        questionTotalTime: between(0, 600_000),
        answeredAt: instant,
      }),
    ),
    /** Counts the question in the standings from now on. */
    QuestionAnswerLeaderboardCase: request(v.object({ questionId: index })),
    participantLeaderboardStatus: request(leaderboardStatus),
    getbacktoMainmenuStatusCase: request(menuStatus),
    getexitTriviaStatusStatusCase: request(exitStatus),
    getLeaderboardData: request(
      nothing,
      v.object({ LeaderboardDataStatus: leaderboardRows, leftPlayersDataStatus: leftPlayers }),
    ),
    getCorrectAnswerDataCase: request(nothing, resultsOfGroups),
    /** Tells that I stop playing. */
    getParticipantTriviaStatus: request(v.object({ participantpeerid: shortId })),
  },
  notifications: {
    startTrivia: v.object({
      triviaStatus: v.boolean(),
      name: v.string(),
      triviaRole: v.enum(TriviaRole),
      isShowTriviaDialog: v.boolean(),
      startedAt: instant,
    }),
    questionStatusChanged: shownQuestions,
    triviaHostData: hostData,
    setTriviaModeChanged: modeStatus,
    ParticipantQuestionIndexStatusChanged: indexStatus,
    sendStreamParticipant: streamStatus,
    revealOptionsChanged: optionsStatus,
    startParticipantTimeChanged: v.object({ startParticipantTimeStatus: v.boolean(), startedAt: v.nullable(instant) }),
    setParticipantCorrectAnswer: v.object({
      participantCorrectAnswer: letterOrNone,
      groupBorderDisplayStatus: v.boolean(),
      /** What each group chose, by its id. */
      triviaQuestionAnswer: v.record(shortId, letter),
    }),
    QuestionAnswerProducersByPeerIdGroupId: triviaAnswer,
    /** The number of players, and of answers, by group. */
    HostTriviaPlayerInformation: v.object({
      totalTriviaPlayersCountObject: v.record(shortId, v.number()),
      triviaPlayersAnswerCountObject: v.record(shortId, v.number()),
    }),
    participantLeaderboardStatusChanged: leaderboardStatus,
    getLeaderboardData: v.object({ leaderboardDataStatus: leaderboardRows, leftPlayersDataStatus: leftPlayers }),
    getbacktoMainmenuStatusChanged: menuStatus,
    getexittriviaStatusChanged: exitStatus,
    getParticipantTriviaStatus: v.object({ participantTriviaStatus: v.boolean() }),
  },
  snapshot: {
    isTriviaRunning: v.boolean(),
    triviaData: v.nullable(
      v.object({
        ...modeStatus.entries,
        ...indexStatus.entries,
        ...leaderboardStatus.entries,
        ...streamStatus.entries,
        AllQuestionObj: shownQuestions.entries.starttriviaquestionbank,
        participantCorrectAnswer: letterOrNone,
        startedAt: instant,
        answersFrom: v.nullable(instant),
        groupAnswer: v.nullable(triviaAnswer),
      }),
    ),
    triviaHostData: v.nullable(hostData),
  },
};
