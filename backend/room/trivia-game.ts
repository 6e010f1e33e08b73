import * as v from "valibot";
import {
  type GameTimes,
  isQuestionDone,
  lastTick,
  phaseOf,
  triviaMode,
  type TriviaMode,
} from "../../protocol/trivia-phase.ts";
import { triviaQuestion, type TriviaQuestion } from "../../protocol/trivia-question.ts";
import { refuse } from "./refuse.ts";

/** Milliseconds from revealing the options to showing them, so that every page knows of them. */
const lead = 300;
/** Milliseconds that a click may have been on its way. */
export const longestWay = 500;

const gameState = v.object({
  mode: triviaMode,
  questions: v.array(triviaQuestion),
  startedAt: v.number(),
  index: v.number(),
  answersFrom: v.nullable(v.number()),
  isTold: v.boolean(),
  /** How many questions count in the standings, from the first one on. */
  counted: v.number(),
  isOver: v.boolean(),
});

/** A game with a host: which question it is at, and what may happen next. */
export class TriviaGame {
  readonly #state: v.InferOutput<typeof gameState>;

  constructor(state?: unknown, now = Date.now()) {
    this.#state = state
      ? v.parse(gameState, state)
      : {
          mode: "Public",
          questions: [],
          startedAt: now,
          index: 0,
          answersFrom: null,
          isTold: false,
          counted: 0,
          isOver: false,
        };
  }

  /** The game as plain data, from which it can be made again. */
  get state(): Readonly<v.InferOutput<typeof gameState>> {
    return this.#state;
  }

  get question(): TriviaQuestion | undefined {
    return this.#state.questions[this.#state.index];
  }

  get isLastQuestion() {
    return this.#state.index >= this.#state.questions.length - 1;
  }

  /** Questions whose answers everybody knows, or that nobody can answer any more. */
  get countedQuestions() {
    return this.#state.questions.slice(0, this.#state.counted);
  }

  phase(now = Date.now()) {
    const times: GameTimes = { ...this.#state, answerTime: this.question?.time ?? 0 };
    return phaseOf(times, now);
  }

  #isDone(now: number) {
    return isQuestionDone(this.phase(now), this.#state.mode);
  }

  /** Sets the questions, once: a list that changes during the game would put host and players on different ones. */
  setQuestions(questions: TriviaQuestion[]) {
    if (this.#state.questions.length) refuse("This game has its questions.", "NOT_NOW");
    this.#state.questions = questions;
  }

  setMode(mode: TriviaMode) {
    if (this.#state.mode !== mode && this.phase() !== "getReady")
      refuse("The mode can't change during a game.", "NOT_NOW");
    this.#state.mode = mode;
  }

  /** Goes to the next question, and to no other. False when the game is there already. */
  goTo(index: number, now = Date.now()) {
    const state = this.#state;
    if (index === state.index) return false;
    if (index !== state.index + 1 || this.isLastQuestion || !this.#isDone(now))
      refuse("First finish this question.", "NOT_NOW");
    state.counted = index;
    Object.assign(state, { index, answersFrom: null, isTold: false });
    return true;
  }

  /** Reveals the options, and starts the time. False when they are revealed already. */
  reveal(now = Date.now()) {
    if (this.#state.answersFrom !== null) return false;
    if (this.phase(now) !== "asked") refuse("The first question comes in a moment.", "NOT_NOW");
    this.#state.answersFrom = now + lead;
    return true;
  }

  /** How long an answer took that has just arrived. */
  timeOfAnswer(index: number, answeredAt: number, now = Date.now()) {
    const { answersFrom, isTold, isOver } = this.#state;
    const time = this.question?.time ?? 0;
    const clicked = Math.min(now, Math.max(answeredAt, now - longestWay));
    if (index !== this.#state.index || answersFrom === null || clicked < answersFrom)
      refuse("This question takes no answers now.", "NOT_NOW");
    if (isTold || isOver || clicked > answersFrom + time + lastTick) refuse("The time is up.", "TIME_UP");
    return Math.min(clicked - answersFrom, time);
  }

  /** Lets everybody know the right answer. */
  tellAnswer(now = Date.now()) {
    const state = this.#state;
    if (state.mode === "Interview") refuse("An interview tells no answers.", "NOT_ALLOWED");
    const { question } = this;
    if (!question || !["timeUp", "told"].includes(this.phase(now))) refuse("The time is not up yet.", "NOT_NOW");
    state.isTold = true;
    state.counted = state.index + 1;
    return question.correctOption;
  }

  /** Counts the current question. Earlier ones count already. */
  count(index: number, now = Date.now()) {
    const state = this.#state;
    if (index > state.index || (index === state.index && !this.#isDone(now)))
      refuse("The time is not up yet.", "NOT_NOW");
    state.counted = Math.max(state.counted, index + 1);
  }

  /** Ends the game with its final standings. */
  finish(now = Date.now()) {
    if (!this.isLastQuestion || !this.#isDone(now)) refuse("There are questions left.", "NOT_NOW");
    this.#state.counted = this.#state.questions.length;
    this.#state.isOver = true;
  }
}
