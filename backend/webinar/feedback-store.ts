import type { DatabaseSync } from "node:sqlite";
import { setTimeout as wait } from "node:timers/promises";
import type { FeedbackAnswer, StoredFeedback } from "../../protocol/rest/feedback-calls.ts";
import { someRows } from "../brakes/some-rows.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { transaction } from "../database.ts";
import { Refusal } from "../refusal.ts";

/** Milliseconds for which answers are gathered: a whole audience sends them at once, and the disk takes longest. */
const gathering = 5;

/** Bytes of the answers about one webinar. They are only counted when somebody writes much. */
const [longAnswers, mostAnswers] = [5000, 50_000_000];

interface Row {
  feedbackId: number;
  eventId: number;
  name: string;
  email: string;
  responses: string;
  submittedAt: number;
}

/** What people said after a webinar, with the questions as they were asked. */
export class FeedbackStore {
  readonly #database: DatabaseSync;
  /** Answers that are written together. */
  #gathered: (() => void)[] = [];
  #written: Promise<void> | null = null;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS webinarFeedback (
        feedbackId INTEGER PRIMARY KEY AUTOINCREMENT,
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        name TEXT NOT NULL, email TEXT NOT NULL, responses TEXT NOT NULL, submittedAt INTEGER NOT NULL,
        sendingId TEXT NOT NULL, UNIQUE (eventId, email, sendingId)
      ) STRICT;
      CREATE INDEX IF NOT EXISTS feedbackOfEvent ON webinarFeedback (eventId);
    `);
  }

  /** Resolves when the answers are on the disk. Sent again, they replace themselves. */
  add(
    eventId: number,
    { name, email }: { name: string; email: string },
    responses: readonly FeedbackAnswer[],
    sendingId: string,
  ) {
    const written = JSON.stringify(responses);
    if (written.length > longAnswers && this.#lengthOf(eventId) > mostAnswers)
      throw new Refusal("Please shorten your answers", 413);
    this.#gathered.push(() =>
      this.#database
        .prepare(
          // A webinar that was just deleted is skipped: it would keep the others' answers from being written.
          `INSERT INTO webinarFeedback (eventId, name, email, responses, submittedAt, sendingId)
           SELECT ?, ?, ?, ?, ?, ? WHERE EXISTS (SELECT 1 FROM events WHERE eventId = ?1)
           ON CONFLICT DO UPDATE SET responses = excluded.responses`,
        )
        .run(eventId, name, email, written, Date.now(), sendingId),
    );
    return (this.#written ??= this.#writeSoon());
  }

  async #writeSoon() {
    await wait(gathering);
    const writes = this.#gathered;
    this.#gathered = [];
    this.#written = null;
    transaction(this.#database, () => {
      for (const write of writes) write();
    });
  }

  /** How many people have answered. */
  peopleOf(eventId: number) {
    const row = this.#database
      .prepare("SELECT count(DISTINCT email) AS people FROM webinarFeedback WHERE eventId = ?")
      .get(eventId);
    return Number(row?.["people"]);
  }

  /** Answers in the order in which they came, after the one with this id. */
  of(eventId: number, after: number) {
    const rows = this.#database
      .prepare("SELECT * FROM webinarFeedback WHERE eventId = ? AND feedbackId > ? ORDER BY feedbackId")
      .iterate(eventId, after) as Iterable<unknown> as Iterable<Row>;
    return someRows(
      rows,
      ({ responses }) => responses,
      ({ feedbackId, name, email, responses, submittedAt }) =>
        unlessDamaged(`feedback ${String(feedbackId)}`, (): StoredFeedback => ({
          feedbackId,
          eventId,
          submittedAt,
          attendeeName: name,
          attendeeEmail: email,
          responses: JSON.parse(responses) as FeedbackAnswer[],
        })),
    );
  }

  /** The bytes of all answers about a webinar. */
  #lengthOf(eventId: number) {
    const row = this.#database
      .prepare("SELECT total(octet_length(responses)) AS bytes FROM webinarFeedback WHERE eventId = ?")
      .get(eventId);
    return Number(row?.["bytes"]);
  }
}
