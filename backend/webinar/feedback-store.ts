import type { DatabaseSync } from "node:sqlite";
import type { FeedbackAnswer, StoredFeedback } from "../../protocol/rest/feedback-calls.ts";

interface Row {
  feedbackId: number;
  eventId: number;
  name: string;
  email: string;
  responses: string;
  submittedAt: number;
}

/** What people said after a webinar, under the words in which they were asked. */
export class FeedbackStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS webinarFeedback (
        feedbackId INTEGER PRIMARY KEY AUTOINCREMENT,
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        name TEXT NOT NULL, email TEXT NOT NULL, responses TEXT NOT NULL, submittedAt INTEGER NOT NULL,
        sendingId TEXT NOT NULL, UNIQUE (eventId, email, sendingId)
      ) STRICT;
    `);
  }

  /** The same sending again takes the place of the first. */
  add(
    eventId: number,
    { name, email }: { name: string; email: string },
    responses: readonly FeedbackAnswer[],
    sendingId: string,
  ) {
    this.#database
      .prepare(
        `INSERT INTO webinarFeedback (eventId, name, email, responses, submittedAt, sendingId) VALUES (?, ?, ?, ?, ?, ?)
         ON CONFLICT DO UPDATE SET responses = excluded.responses`,
      )
      .run(eventId, name, email, JSON.stringify(responses), Date.now(), sendingId);
  }

  /** The earliest first. */
  of(eventId: number): StoredFeedback[] {
    const rows = this.#database
      .prepare("SELECT * FROM webinarFeedback WHERE eventId = ? ORDER BY feedbackId")
      .all(eventId) as unknown as Row[];
    return rows.map(({ feedbackId, name, email, responses, submittedAt }) => ({
      ...{ feedbackId, eventId, submittedAt },
      attendeeName: name,
      attendeeEmail: email,
      responses: JSON.parse(responses) as FeedbackAnswer[],
    }));
  }
}
