import type { DatabaseSync } from "node:sqlite";
import type { RsvpReply } from "../../protocol/rest/event-people-calls.ts";
import { sharesOf } from "../brakes/shares.ts";

type Person = Pick<RsvpReply, "email" | "firstName" | "lastName" | "companyName" | "region">;
interface Row extends Person {
  eventId: number;
  answer: "accepted" | "rejected" | null;
  hasAccount: 0 | 1;
  isLinkSent: 0 | 1;
}

/** As many as one event can answer. A hall behind one network may ask at once. */
const mostRequests = 6000;
/** What one network may ask in any case, however many others have asked. */
const fewRequests = 10;

/** People who ask to come to a private watch party, and its host's answers. */
export class RsvpStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS rsvps (
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, email TEXT NOT NULL,
        firstName TEXT NOT NULL, lastName TEXT NOT NULL, companyName TEXT NOT NULL, region TEXT NOT NULL,
        answer TEXT, payer TEXT NOT NULL DEFAULT '', isLinkSent INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (eventId, email)
      ) STRICT;
      CREATE INDEX IF NOT EXISTS rsvpsOfPayer ON rsvps (eventId, payer);
    `);
  }

  /** Stores a request. Asking again keeps the host's answer. Returns false if the asker's part of the list is full. */
  ask(eventId: number, { email, firstName, lastName, companyName, region }: Person, payer: string) {
    const asked = this.#database
      .prepare("SELECT payer, count(*) AS held FROM rsvps WHERE eventId = ? GROUP BY payer")
      .all(eventId);
    if (!sharesOf(asked, mostRequests, fewRequests).fits(payer, 1)) return false;
    this.#database
      .prepare(
        `INSERT INTO rsvps (eventId, email, firstName, lastName, companyName, region, payer) VALUES (?, ?, ?, ?, ?, ?, ?)
         ON CONFLICT DO NOTHING`,
      )
      .run(eventId, email.toLowerCase(), firstName, lastName, companyName, region, payer);
    return true;
  }

  /** Stores the host's answer. False for somebody who hasn't asked. */
  answer(eventId: number, email: string, answer: Row["answer"]) {
    const set = this.#database.prepare("UPDATE rsvps SET answer = ? WHERE eventId = ? AND email = ?");
    return set.run(answer, eventId, email).changes > 0;
  }

  /** Notes who was mailed the link. */
  noteLinks(eventId: number, addresses: readonly string[]) {
    this.#database
      .prepare("UPDATE rsvps SET isLinkSent = 1 WHERE eventId = ? AND email IN (SELECT value FROM json_each(?))")
      .run(eventId, JSON.stringify(addresses));
  }

  /** All requests with their answers, in the order in which they came. */
  repliesOf(eventId: number): RsvpReply[] {
    const rows = this.#database
      .prepare(
        `SELECT eventId, email, firstName, lastName, companyName, region, answer, isLinkSent,
           EXISTS (SELECT 1 FROM users WHERE users.email = rsvps.email) AS hasAccount
         FROM rsvps WHERE eventId = ? ORDER BY rowid`,
      )
      .all(eventId);
    return (rows as unknown as Row[]).map(({ answer, hasAccount, isLinkSent, ...reply }) => ({
      ...reply,
      isVimoUser: hasAccount === 1,
      isAccepted: answer === "accepted",
      isRejected: answer === "rejected",
      isLinkSent: isLinkSent === 1,
    }));
  }
}
