import type { DatabaseSync } from "node:sqlite";
import { setImmediate } from "node:timers/promises";
import type { PollLetter } from "../../protocol/poll-record.ts";
import { mostLinkVotes } from "../../protocol/standalone-polls.ts";

interface Voter {
  email: string;
  /** Whether the address is that of the voter's account. */
  isProved: boolean;
}

/**
 * Votes by link, of which each address has one each time a poll runs. They come by the hundred while rooms forward
 * sound in this process, so `database` is the rooms' connection.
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
        letter TEXT NOT NULL, isProved INTEGER NOT NULL DEFAULT 0, -- the voter's account has the address
        PRIMARY KEY (run, email)
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS linkVotesOfEvent ON pollLinkVotes (eventId);
    `);
  }

  /** Whether this address has voted. A vote by its owner takes the place of one by somebody who only typed it. */
  has(run: string, { email, isProved }: Voter) {
    const vote = this.#voteOf(run, email);
    return vote !== undefined && (vote.isProved === 1 || !isProved);
  }

  /** Adds a vote. False when the address has voted already. */
  add(eventId: number, run: string, voter: Voter, letter: PollLetter) {
    if (this.has(run, voter)) return false;
    const counts = this.#countsOf(run);
    const strangers = this.#voteOf(run, voter.email);
    this.#database
      .prepare("INSERT OR REPLACE INTO pollLinkVotes (run, email, eventId, letter, isProved) VALUES (?, ?, ?, ?, ?)")
      .run(run, voter.email, eventId, letter, Number(voter.isProved));
    if (strangers) counts.set(strangers.letter, (counts.get(strangers.letter) ?? 1) - 1);
    counts.set(letter, (counts.get(letter) ?? 0) + 1);
    return true;
  }

  #voteOf(run: string, email: string) {
    const found = this.#database
      .prepare("SELECT letter, isProved FROM pollLinkVotes WHERE run = ? AND email = ?")
      .get(run, email);
    return found as unknown as { letter: PollLetter; isProved: 0 | 1 } | undefined;
  }

  isFull(run: string) {
    return (
      this.#countsOf(run)
        .values()
        .reduce((sum, votes) => sum + votes, 0) >= mostLinkVotes
    );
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

  /** Deletes all votes of an event, little by little: those of a hall at once would hold up all meetings. */
  async forget(eventId: number) {
    const runs = this.#database.prepare("SELECT DISTINCT run FROM pollLinkVotes WHERE eventId = ?").all(eventId);
    const some = this.#database.prepare(
      "DELETE FROM pollLinkVotes WHERE (run, email) IN (SELECT run, email FROM pollLinkVotes WHERE eventId = ? LIMIT 500)",
    );
    while (some.run(eventId).changes) await setImmediate();
    for (const { run } of runs) this.#counts.delete(run as string);
  }
}
