import type { DatabaseSync } from "node:sqlite";
import type { PollLetter } from "../../protocol/poll-record.ts";

/**
 * Votes by link: one for an address each time that a poll runs. They come by the hundred while rooms forward sound in
 * this process, so `database` is the rooms' connection.
 */
export class LinkVotes {
  readonly #database: DatabaseSync;
  /** Of polls that run now, in the order of the votes. */
  readonly #letters = new Map<string, PollLetter[]>();

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS pollLinkVotes (
        run TEXT NOT NULL, email TEXT NOT NULL, eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        letter TEXT NOT NULL, PRIMARY KEY (run, email)
      ) STRICT, WITHOUT ROWID;
    `);
  }

  has(run: string, email: string) {
    return (
      this.#database.prepare("SELECT 1 FROM pollLinkVotes WHERE run = ? AND email = ?").get(run, email) !== undefined
    );
  }

  /** Answers with whether it counts: not when the address has voted. */
  add(eventId: number, run: string, email: string, letter: PollLetter) {
    const letters = this.lettersOf(run);
    const { changes } = this.#database
      .prepare("INSERT INTO pollLinkVotes (run, email, eventId, letter) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING")
      .run(run, email, eventId, letter);
    if (changes) letters.push(letter);
    return changes > 0;
  }

  lettersOf(run: string) {
    const known = this.#letters.get(run);
    if (known) return known;
    const rows = this.#database.prepare("SELECT letter FROM pollLinkVotes WHERE run = ?").all(run);
    const letters = rows.map(({ letter }) => letter as PollLetter);
    this.#letters.set(run, letters);
    return letters;
  }

  /** All of an event. */
  forget(eventId: number) {
    const runs = this.#database.prepare("SELECT DISTINCT run FROM pollLinkVotes WHERE eventId = ?").all(eventId);
    for (const { run } of runs) this.#letters.delete(run as string);
    this.#database.prepare("DELETE FROM pollLinkVotes WHERE eventId = ?").run(eventId);
  }
}
