import type { DatabaseSync } from "node:sqlite";
import { contained } from "./listeners.ts";

/** Who didn't hear an answer asks again soon, or not at all. */
const keptFor = 60 * 60_000;

/** What calls have answered that make something: asked again by the same id, nothing is made twice. */
export class Answers {
  readonly #database: DatabaseSync;
  readonly #underway = new Map<string, Promise<object>>();

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS answers (
        requestId TEXT PRIMARY KEY, answeredAt INTEGER NOT NULL, answer TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS answersByTime ON answers (answeredAt);
    `);
  }

  /** Does it, or answers as it did before. What was refused wasn't done. */
  once(requestId: string, work: () => Promise<object>) {
    const underway = this.#underway.get(requestId);
    if (underway) return underway;
    const answer = this.#find(requestId, work).finally(() => this.#underway.delete(requestId));
    this.#underway.set(requestId, answer);
    return answer;
  }

  async #find(requestId: string, work: () => Promise<object>) {
    const known = this.#database.prepare("SELECT answer FROM answers WHERE requestId = ?").get(requestId);
    if (known) return JSON.parse(String(known["answer"])) as object;
    const answer = await work();
    await contained("Keeping an answer", () => this.#keep(requestId, answer)); // it is done all the same
    return answer;
  }

  #keep(requestId: string, answer: object) {
    const now = Date.now();
    this.#database.prepare("DELETE FROM answers WHERE answeredAt < ?").run(now - keptFor);
    this.#database.prepare("INSERT INTO answers VALUES (?, ?, ?)").run(requestId, now, JSON.stringify(answer));
  }
}
