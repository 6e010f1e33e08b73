import * as v from "valibot";

export const triviaMode = v.picklist(["Public", "Private", "Interview"]);
export type TriviaMode = v.InferOutput<typeof triviaMode>;

/** From the start of a game to its first question. */
export const getReadyTime = 11_000;
/** Pages show the last second as 0:00: a click in it still counts. */
export const lastTick = 1000;

/** Where a game stands. Both ends tell its phase from these, by the room's clock. */
export interface GameTimes {
  readonly startedAt: number;
  /** When the options of the current question appear and the time to answer begins. */
  readonly answersFrom: number | null;
  /** To answer it, in milliseconds. */
  readonly answerTime: number;
  readonly isTold: boolean;
  readonly isOver: boolean;
}

export type TriviaPhase = "getReady" | "asked" | "answering" | "timeUp" | "told" | "over";

export function phaseOf({ startedAt, answersFrom, answerTime, isTold, isOver }: GameTimes, now: number): TriviaPhase {
  if (isOver) return "over";
  if (isTold) return "told";
  if (now < startedAt + getReadyTime) return "getReady";
  if (answersFrom === null) return "asked";
  return now < answersFrom + answerTime ? "answering" : "timeUp";
}

/** An interview tells no answers: there a question is done when its time is up. */
export const isQuestionDone = (phase: TriviaPhase, mode: TriviaMode) =>
  phase === "told" || phase === "over" || (phase === "timeUp" && mode === "Interview");
