import * as v from "valibot";

export const triviaMode = v.picklist(["Public", "Private", "Interview"]);
export type TriviaMode = v.InferOutput<typeof triviaMode>;

/** Milliseconds from the start of a game to its first question. */
export const getReadyTime = 11_000;
/** Milliseconds after the time, as pages still show 0:00 in the last second: a click in it counts. */
export const lastTick = 1000;

/** Where a game stands. Both ends derive its phase from this, by the room's clock. */
export interface GameTimes {
  readonly startedAt: number;
  /** When the current question's options appear and its time begins. */
  readonly answersFrom: number | null;
  /** The time to answer it, in milliseconds. */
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

/** Whether a question is done. An interview tells no answers, so there it is when its time is up. */
export const isQuestionDone = (phase: TriviaPhase, mode: TriviaMode) =>
  phase === "told" || phase === "over" || (phase === "timeUp" && mode === "Interview");
