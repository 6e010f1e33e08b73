import * as v from "valibot";
import type { CampusResult, CampusRow } from "../../protocol/room/campus-trivia.ts";
import { getReadyTime, lastTick } from "../../protocol/trivia-phase.ts";
import { type AnswerLetter, answerLetters, optionOf, type TriviaQuestion } from "../../protocol/trivia-question.ts";
import { refuse } from "./refuse.ts";
import { longestWay } from "./trivia-game.ts";

const answer = v.object({
  letter: v.picklist(answerLetters),
  /** Milliseconds since the question appeared. */
  time: v.number(),
});

/** How far a player has come. */
export const campusRun = v.object({
  peerId: v.string(),
  name: v.string(),
  email: v.string(),
  /** The index of the question in front of them; the number of questions once they are done. */
  index: v.number(),
  /** When that question appeared. */
  since: v.number(),
  /** One for each question, in the same order. */
  answers: v.array(v.nullable(answer)),
  /** Milliseconds from the first question to the last one that was answered or left. */
  time: v.number(),
  /** How this run ended early; null when the time was up. */
  end: v.nullable(v.picklist(["done", "leftTab", "stopped"])),
});
export type CampusRun = v.InferOutput<typeof campusRun>;

/** The rules of a game that everybody plays alone: what a player may do when, and what it is worth. */
export class CampusGame {
  readonly questions: readonly TriviaQuestion[];
  readonly startedAt: number;

  constructor(questions: readonly TriviaQuestion[], startedAt: number) {
    this.questions = questions;
    this.startedAt = startedAt;
  }

  /** When the first question appears. */
  get from() {
    return this.startedAt + getReadyTime;
  }

  get totalTime() {
    return this.questions.reduce((sum, { time }) => sum + time, 0);
  }

  /** When the last click must have arrived. */
  get end() {
    return this.from + this.totalTime + lastTick + longestWay;
  }

  /** A new run. Whoever comes late has what is left of the time. */
  newRun(player: Pick<CampusRun, "peerId" | "name" | "email">, now = Date.now()): CampusRun {
    return { ...player, index: 0, since: Math.max(now, this.from), answers: [], time: 0, end: null };
  }

  choose(run: CampusRun, questionId: string, letter: AnswerLetter, now = Date.now()): CampusRun {
    this.#expectOpen(run, now);
    const question = this.questions[run.index];
    if (question?.questionId !== questionId) refuse("You have left this question.", "NOT_NOW");
    if (!optionOf(question, letter)) refuse("This question has no such option.", "MALFORMED");
    const answers = [...run.answers];
    answers[run.index] = { letter, time: Math.max(0, now - run.since) };
    return { ...run, answers: Array.from(answers, (each) => each ?? null) };
  }

  /** Goes on from this question. Sent twice, it leaves only one. */
  leave(run: CampusRun, questionId: string, now = Date.now()): CampusRun {
    this.#expectOpen(run, now);
    if (this.questions[run.index]?.questionId !== questionId) return run;
    const index = run.index + 1;
    const end = index === this.questions.length ? "done" : null;
    return { ...run, index, since: now, time: this.#timeAt(now), end };
  }

  /** Ends a run. The choice for the question in front of them still counts. */
  stop(run: CampusRun, end: NonNullable<CampusRun["end"]>, now = Date.now()): CampusRun {
    return run.end ? run : { ...run, end, time: this.#timeAt(now) };
  }

  isDone({ end }: CampusRun, now = Date.now()) {
    return end !== null || now > this.end;
  }

  scoreOf({ answers }: CampusRun) {
    return this.questions.filter(({ correctOption }, at) => answers[at]?.letter === correctOption).length;
  }

  /** Runs with the most right answers first; among equals, the one that took the least time. */
  ranked(runs: Iterable<CampusRun>) {
    return [...runs]
      .map((run) => ({ run, score: this.scoreOf(run), time: !run.end && this.isDone(run) ? this.totalTime : run.time }))
      .sort((one, other) => other.score - one.score || one.time - other.time);
  }

  leaderboard(runs: Iterable<CampusRun>): CampusRow[] {
    return this.ranked(runs).map(({ run, score, time }) => ({
      peerId: run.peerId,
      peerName: run.name,
      totalScore: score,
      totalTime: time,
    }));
  }

  /** The results, a row for each question. */
  results(runs: Iterable<CampusRun>): CampusResult[] {
    const players = this.ranked(runs);
    return this.questions.map(({ questionText, correctOption }, at) => [
      questionText,
      ...players.map(({ run, score, time }) => ({
        peerName: run.name,
        identifier: run.email,
        selectedAnswer: run.answers[at]?.letter ?? ("" as const),
        isCorrectAnswer: run.answers[at]?.letter === correctOption,
        time: run.answers[at]?.time ?? 0,
        totalScore: score,
        totalTime: time,
      })),
    ]);
  }

  #timeAt(now: number) {
    return Math.min(Math.max(0, now - this.from), this.totalTime);
  }

  #expectOpen(run: CampusRun, now: number) {
    if (run.end === "leftTab") refuse("You left the tab too often: your test is over.", "NOT_PLAYING");
    if (run.end === "done") refuse("You have answered all questions.", "NOT_NOW");
    if (now < this.from) refuse("The first question comes in a moment.", "NOT_NOW");
    if (this.isDone(run, now)) refuse("The time is up.", "TIME_UP");
  }
}
