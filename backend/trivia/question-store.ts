import { randomUUID } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import type { NewQuestion, TriviaQuestion } from "../../protocol/trivia-question.ts";
import type { StoredEvent } from "../events/event-store.ts";

type TriviaType = TriviaQuestion["triviaType"];
type OfEvent = Pick<StoredEvent, "eventId" | "eventNumber">;

/** The trivia questions of events, in the order in which they were written. They go with their event. */
export class QuestionStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS triviaQuestions (
        number INTEGER PRIMARY KEY, questionId TEXT NOT NULL UNIQUE,
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        triviaType TEXT NOT NULL, question TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS triviaQuestionsOfEvent ON triviaQuestions (eventId, triviaType, number);
    `);
  }

  add(event: OfEvent, question: NewQuestion): TriviaQuestion {
    const stored = { ...question, questionId: randomUUID(), eventId: event.eventNumber };
    this.#database
      .prepare("INSERT INTO triviaQuestions (questionId, eventId, triviaType, question) VALUES (?, ?, ?, ?)")
      .run(stored.questionId, event.eventId, question.triviaType, JSON.stringify(stored));
    return stored;
  }

  change(question: TriviaQuestion) {
    this.#database
      .prepare("UPDATE triviaQuestions SET triviaType = ?, question = ? WHERE questionId = ?")
      .run(question.triviaType, JSON.stringify(question), question.questionId);
  }

  /** The id of the event that a question belongs to. */
  eventOf(questionId: string) {
    const row = this.#database.prepare("SELECT eventId FROM triviaQuestions WHERE questionId = ?").get(questionId);
    return (row as { eventId: number } | undefined)?.eventId ?? null;
  }

  questionsOf({ eventId, eventNumber }: OfEvent, triviaType: TriviaType): TriviaQuestion[] {
    const rows = this.#database
      .prepare("SELECT question FROM triviaQuestions WHERE eventId = ? AND triviaType = ? ORDER BY number")
      .all(eventId, triviaType) as { question: string }[];
    // An event's number may have changed since.
    return rows.map(({ question }) => ({ ...(JSON.parse(question) as TriviaQuestion), eventId: eventNumber }));
  }

  delete(questionId: string) {
    this.#database.prepare("DELETE FROM triviaQuestions WHERE questionId = ?").run(questionId);
  }

  deleteAll({ eventId }: OfEvent, triviaType: TriviaType) {
    this.#database.prepare("DELETE FROM triviaQuestions WHERE eventId = ? AND triviaType = ?").run(eventId, triviaType);
  }
}
