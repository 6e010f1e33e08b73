import { randomUUID } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { type NewQuestion, optionOf, type TriviaQuestion } from "../../protocol/trivia-question.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { transaction } from "../database.ts";
import type { StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import { QuestionMedia } from "./question-media.ts";

/** Drawn questions that a host has thrown out are remembered, so that they aren't drawn again. */
type TriviaType = TriviaQuestion["triviaType"] | "thrownOut";
const mostQuestions = 500;

interface Row {
  questionId: string;
  question: string;
}

type OfEvent = Pick<StoredEvent, "eventId" | "eventNumber">;

/** The trivia questions of events, in the order in which they were written. Deleted with their event. */
export class QuestionStore {
  readonly #database: DatabaseSync;
  readonly media: QuestionMedia;

  constructor(database: DatabaseSync, dataFolder: string) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS triviaQuestions (
        number INTEGER PRIMARY KEY, questionId TEXT NOT NULL UNIQUE,
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        triviaType TEXT NOT NULL, question TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS triviaQuestionsOfEvent ON triviaQuestions (eventId, triviaType, number);
    `);
    this.media = new QuestionMedia(database, dataFolder);
  }

  expectRoom(event: OfEvent, triviaType: TriviaType, more: number) {
    if (this.questionsOf(event, triviaType).length + more > mostQuestions)
      throw new Refusal(`An event has room for ${String(mostQuestions)} questions`);
  }

  add(event: OfEvent, question: NewQuestion): TriviaQuestion {
    const stored = { ...question, questionId: randomUUID(), eventId: event.eventNumber };
    this.#database
      .prepare("INSERT INTO triviaQuestions (questionId, eventId, triviaType, question) VALUES (?, ?, ?, ?)")
      .run(stored.questionId, event.eventId, question.triviaType, JSON.stringify(stored));
    return this.told(stored);
  }

  /** Stores questions in one go, as rooms wait while the disk is written to. */
  addAll(event: OfEvent, questions: readonly NewQuestion[]) {
    return transaction(this.#database, () => questions.map((question) => this.add(event, question)));
  }

  /** Copies the written questions of another event. Their pictures follow by `media.copy`, which needs the answer. */
  copyWritten(source: OfEvent, event: OfEvent) {
    const written = this.questionsOf(source, "normal");
    const copies = this.addAll(event, written);
    return written.map(({ questionId: from }, index) => ({ from, to: copies[index]?.questionId ?? "" }));
  }

  change(question: TriviaQuestion) {
    this.#database
      .prepare("UPDATE triviaQuestions SET triviaType = ?, question = ? WHERE questionId = ?")
      .run(question.triviaType, JSON.stringify(question), question.questionId);
  }

  throwOut(questionId: string) {
    this.#database
      .prepare("UPDATE triviaQuestions SET triviaType = 'thrownOut' WHERE questionId = ? AND triviaType = 'random'")
      .run(questionId);
  }

  /** Deletes drawn questions, when their game is over. */
  forgetDrawn(event: OfEvent) {
    this.deleteAll(event, "random");
    this.deleteAll(event, "thrownOut");
  }

  /** The id of the event that a question belongs to. */
  eventOf(questionId: string) {
    const row = this.#database.prepare("SELECT eventId FROM triviaQuestions WHERE questionId = ?").get(questionId);
    return (row as { eventId: number } | undefined)?.eventId ?? null;
  }

  questionsOf({ eventId, eventNumber }: OfEvent, triviaType: TriviaType): TriviaQuestion[] {
    const rows = this.#database
      .prepare("SELECT questionId, question FROM triviaQuestions WHERE eventId = ? AND triviaType = ? ORDER BY number")
      .all(eventId, triviaType) as unknown as Row[];
    // An event's number may have changed since.
    return rows.flatMap((row) => {
      const question = questionOf(row);
      return question ? this.told({ ...question, eventId: eventNumber }) : [];
    });
  }

  /** The address of a question's video, if it is a stream elsewhere; otherwise empty. */
  streamOf(questionId: string) {
    const row = this.#database
      .prepare("SELECT questionId, question FROM triviaQuestions WHERE questionId = ?")
      .get(questionId);
    return (row && questionOf(row as unknown as Row)?.questionVideo) ?? "";
  }

  /** The question as pages get it: with the files that are really there, or with a video that is a stream elsewhere. */
  told(question: TriviaQuestion): TriviaQuestion {
    const flags = this.media.flagsOf(question.questionId);
    const isQuestionVideoAvailable = flags.isQuestionVideoAvailable || question.questionVideoMediaType === "m3u8";
    return { ...question, ...flags, isQuestionVideoAvailable };
  }

  delete(questionId: string) {
    this.media.forgetQuestion(questionId);
    this.#database.prepare("DELETE FROM triviaQuestions WHERE questionId = ?").run(questionId);
  }

  deleteAll(event: OfEvent, triviaType: TriviaType) {
    for (const { questionId } of this.questionsOf(event, triviaType)) this.media.forgetQuestion(questionId);
    this.#database
      .prepare("DELETE FROM triviaQuestions WHERE eventId = ? AND triviaType = ?")
      .run(event.eventId, triviaType);
  }
}

const questionOf = ({ questionId, question }: Row) =>
  unlessDamaged(`question ${questionId}`, () => JSON.parse(question) as TriviaQuestion);

export function expectRightOption(question: NewQuestion) {
  if (!optionOf(question, question.correctOption)) throw new Refusal(`Option ${question.correctOption} is blank`);
}
