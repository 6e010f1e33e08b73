import * as v from "valibot";
import type { LeaderboardRow, TriviaQuestionResult } from "../../protocol/room/trivia.ts";
import { answerLetters, type TriviaQuestion, withoutAnswer } from "../../protocol/trivia-question.ts";

/** A group's answer to a question: the last one that any of its members gave. */
export const groupAnswer = v.object({
  letter: v.picklist(answerLetters),
  peerId: v.string(),
  peerName: v.string(),
  /** Milliseconds since the options appeared. */
  time: v.number(),
});
export type GroupAnswer = v.InferOutput<typeof groupAnswer>;

export interface Team {
  id: string;
  name: string;
  players: string[];
}

/** The questions that count, and how to find a group's answer to one of them. */
export interface Counted {
  questions: readonly TriviaQuestion[];
  answerOf: (question: number, groupId: string) => GroupAnswer | undefined;
}

/** The standings: the most right answers first; among equals, those that took the least time. */
export function leaderboardOf(teams: readonly Team[], { questions, answerOf }: Counted): LeaderboardRow[] {
  const scored = teams.map((team) => {
    const given = questions.map((_, index) => answerOf(index, team.id));
    const right = given.filter((answer, index) => answer && answer.letter === questions[index]?.correctOption);
    const time = right.reduce((sum, answer) => sum + (answer?.time ?? 0), 0);
    return { team, attempted: given.filter(Boolean).length, right: right.length, time };
  });
  type Scored = (typeof scored)[number];
  const order = (a: Scored, b: Scored) => b.right - a.right || a.time - b.time;
  let place = 0;
  return scored.sort(order).map((own, index) => {
    const before = scored[index - 1];
    if (!before || order(before, own) < 0) place = index + 1;
    const value = {
      index: place,
      groupName: own.team.name,
      names: own.team.players,
      correctAnswer: own.right,
      questionInCorrectAnswer: own.attempted - own.right,
      attemptedQuestion: own.attempted,
      totalQuestion: questions.length,
      answergiventime: own.time / 1000,
    };
    return { key: own.team.id, value };
  });
}

export const resultsOf = (groupId: string, { questions, answerOf }: Counted): TriviaQuestionResult[] =>
  questions.map((question, id) => {
    const answer = answerOf(id, groupId);
    return {
      id,
      ...withoutAnswer(question, true),
      correctAnswer: question.correctOption,
      selectedAnswer: answer?.letter ?? "",
      peerName: answer?.peerName ?? "",
      answerGivenTime: answer?.time ?? 0,
    };
  });
