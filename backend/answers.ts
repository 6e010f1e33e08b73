import { randomInt } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { contained } from "./listeners.ts";

/** Milliseconds for which answers are kept, as a page that didn't hear one asks again soon. */
const keptFor = 60 * 60_000;
/** Letters of one payer's answers, with what is kept beside them: thousands of votes, or a few long lists. */
const mostOfPayer = 5_000_000;
const lettersAround = 500;
/** Old answers are deleted once in about so many new ones, by chance, so that nobody can avoid it when a hall votes. */
const round = 20;

/** Remembers the answers of calls that must be done only once: asked again by the same id, they answer as before. */
export class Answers {
  readonly #database: DatabaseSync;
  readonly #underway = new Map<string, Promise<object>>();

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS givenAnswers (
        number INTEGER PRIMARY KEY, requestId TEXT NOT NULL UNIQUE, payer TEXT NOT NULL,
        answeredAt INTEGER NOT NULL, answer TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS answersByTime ON givenAnswers (answeredAt);
      CREATE INDEX IF NOT EXISTS answersOfPayer ON givenAnswers (payer, number);
    `);
  }

  /** Does the work, or answers as it did before. What was refused wasn't done, so it is tried again. */
  once(payer: string, requestId: string, work: () => Promise<object>) {
    const underway = this.#underway.get(requestId);
    if (underway) return underway;
    const answer = this.#find(payer, requestId, work).finally(() => this.#underway.delete(requestId));
    this.#underway.set(requestId, answer);
    return answer;
  }

  async #find(payer: string, requestId: string, work: () => Promise<object>) {
    const known = this.#database
      .prepare("SELECT answer FROM givenAnswers WHERE requestId = ? AND answeredAt > ?")
      .get(requestId, Date.now() - keptFor);
    if (known) return JSON.parse(String(known["answer"])) as object;
    const answer = await work();
    await contained("Keeping an answer", () => this.#keep(payer, requestId, answer)); // the work is done all the same
    return answer;
  }

  #keep(payer: string, requestId: string, answer: object) {
    if (randomInt(round) === 0) this.#forgetOld(payer);
    this.#database
      .prepare("REPLACE INTO givenAnswers (requestId, payer, answeredAt, answer) VALUES (?, ?, ?, ?)")
      .run(requestId, payer, Date.now(), JSON.stringify(answer));
  }

  #forgetOld(payer: string) {
    this.#database.prepare("DELETE FROM givenAnswers WHERE answeredAt < ?").run(Date.now() - keptFor);
    this.#database
      .prepare(
        `DELETE FROM givenAnswers WHERE number IN (
           SELECT number FROM (
             SELECT number, sum(length(answer) + ?) OVER (ORDER BY number DESC) AS letters
             FROM givenAnswers WHERE payer = ?
           ) WHERE letters > ?
         )`,
      )
      .run(lettersAround, payer, mostOfPayer);
  }
}
