import type { DatabaseSync } from "node:sqlite";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { Mail, outboxCalls } from "../../protocol/rest/outbox-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";

/** Mail that this back end would send: it stays here, for whoever has an account with the address. */
export class Outbox {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS mails (
        id INTEGER PRIMARY KEY AUTOINCREMENT, recipient TEXT NOT NULL, sentAt INTEGER NOT NULL,
        sender TEXT NOT NULL, subject TEXT NOT NULL, html TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS mailsOfRecipient ON mails (recipient, id);
    `);
  }

  send(recipient: string, { from, subject, html }: Pick<Mail, "from" | "subject" | "html">) {
    this.#database
      .prepare("INSERT INTO mails (recipient, sentAt, sender, subject, html) VALUES (?, ?, ?, ?, ?)")
      .run(recipient.toLowerCase(), Date.now(), from, subject, html);
  }

  forget(recipient: string) {
    this.#database.prepare("DELETE FROM mails WHERE recipient = ?").run(recipient.toLowerCase());
  }

  mailsTo(recipient: string) {
    const rows = this.#database
      .prepare(
        "SELECT id, sentAt, sender AS 'from', subject, html FROM mails WHERE recipient = ? ORDER BY id DESC LIMIT 200",
      )
      .all(recipient.toLowerCase());
    return rows as unknown as Mail[];
  }
}

export const outboxHandlers = (outbox: Outbox): RestHandlers<typeof outboxCalls, UserRecord> => ({
  getMails: (_, caller) => ({ mails: caller.isEmailVerify ? outbox.mailsTo(caller.email) : [] }),
});
