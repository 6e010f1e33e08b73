import type { DatabaseSync } from "node:sqlite";
import type { PollLetter } from "../../protocol/poll-record.ts";

/**
 * Votes by link: one for an address each time that a poll runs. They come by the hundred while rooms forward sound in
 * this process, so `database` is the rooms' connection.
 */
export class LinkVotes {
  readonly #database: DatabaseSync;
  /** Votes in the polls that run now. */
  readonly #counts = new Map<string, Map<PollLetter, number>>();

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
    const counts = this.#countsOf(run);
    const { changes } = this.#database
      .prepare("INSERT INTO pollLinkVotes (run, email, eventId, letter) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING")
      .run(run, email, eventId, letter);
    if (changes) counts.set(letter, (counts.get(letter) ?? 0) + 1);
    return changes > 0;
  }

  resultsOf(run: string) {
    return Array.from(this.#countsOf(run), ([voteOption, votes]) => ({ voteOption, votes }));
  }

  #countsOf(run: string) {
    const known = this.#counts.get(run);
    if (known) return known;
    const rows = this.#database
      .prepare("SELECT letter, count(*) AS votes FROM pollLinkVotes WHERE run = ? GROUP BY letter")
      .all(run) as unknown as { letter: PollLetter; votes: number }[];
    const counts = new Map(rows.map(({ letter, votes }) => [letter, votes]));
    this.#counts.set(run, counts);
    return counts;
  }

  /** Deletes all votes of an event. */
  forget(eventId: number) {
    const runs = this.#database.prepare("SELECT DISTINCT run FROM pollLinkVotes WHERE eventId = ?").all(eventId);
    for (const { run } of runs) this.#counts.delete(run as string);
    this.#database.prepare("DELETE FROM pollLinkVotes WHERE eventId = ?").run(eventId);
  }
}
