/*
 * Compares a group's answer with the right one, and gives null while there is nothing to judge.
 */
import type { TriviaService } from "../../trivia/trivia-service.ts";

/** A group's result in the trivia question that is being shown. */
export function triviaResultOf(groupId: string, isMine: boolean, trivia: TriviaService): "correct" | "wrong" | null {
  const {
    TS_participantCorrectAnswer: right,
    TS_triviaQuestionAnswer: answers,
    TS_QuestionAnswerStatus: mine,
  } = trivia;
  if (!trivia.TS_groupBorderDisplayStatus || !right || trivia.TS_triviaMode === "Interview") return null;
  if (isMine ? !mine : !answers) return null;
  // A group without an entry yields undefined here, which differs from the right answer and so
  // gives "wrong", not null.
  return (isMine ? mine?.answerValue : answers?.[groupId]) === right ? "correct" : "wrong";
}
