import type { DatabaseSync } from "node:sqlite";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { Mail, outboxCalls } from "../../protocol/rest/outbox-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";

interface NewMail extends Pick<Mail, "from" | "subject" | "html"> {
  /** Who gets the answer, when it isn't the platform. */
  replyTo?: string;
}

/** One that a mail server has to take. */
export interface WaitingMail extends Mail {
  recipient: string;
  replyTo: string | null;
  /** How often it was refused. */
  tries: number;
}

/**
 * The platform's mail. With a mail server it waits here until that has taken it. Without one it stays, for whoever has an
 * account with the address.
 */
export class Outbox {
  readonly #database: DatabaseSync;
  /** By a mail server. */
  readonly isEmptied: boolean;
  /** A mail is due. */
  onWaiting = () => {};

  constructor(database: DatabaseSync, isEmptied: boolean) {
    this.#database = database;
    this.isEmptied = isEmptied;
    database.exec(`
      CREATE TABLE IF NOT EXISTS mails (
        id INTEGER PRIMARY KEY AUTOINCREMENT, recipient TEXT NOT NULL, sentAt INTEGER NOT NULL,
        sender TEXT NOT NULL, subject TEXT NOT NULL, html TEXT NOT NULL,
        replyTo TEXT, dueAt INTEGER, tries INTEGER NOT NULL DEFAULT 0
      ) STRICT;
      CREATE INDEX IF NOT EXISTS mailsOfRecipient ON mails (recipient, id);
      CREATE INDEX IF NOT EXISTS mailsDue ON mails (dueAt) WHERE dueAt IS NOT NULL;
    `);
  }

  send(recipient: string, { from, subject, html, replyTo }: NewMail) {
    const now = Date.now();
    this.#database
      .prepare(
        "INSERT INTO mails (recipient, sentAt, sender, subject, html, replyTo, dueAt) VALUES (?, ?, ?, ?, ?, ?, ?)",
      )
      .run(recipient.toLowerCase(), now, from, subject, html, replyTo ?? null, this.isEmptied ? now : null);
    this.onWaiting();
  }

  /** The next mails to go. What stayed here before there was a mail server stays: it is old. */
  waiting() {
    const rows = this.#database
      .prepare("SELECT *, sender AS 'from' FROM mails WHERE dueAt <= ? ORDER BY dueAt LIMIT 20")
      .all(Date.now());
    return rows as unknown as WaitingMail[];
  }

  postpone(id: number, pause: number) {
    this.#database.prepare("UPDATE mails SET dueAt = ?, tries = tries + 1 WHERE id = ?").run(Date.now() + pause, id);
  }

  remove(id: number) {
    this.#database.prepare("DELETE FROM mails WHERE id = ?").run(id);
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
  getMails: (_, { email }) => ({ mails: outbox.isEmptied ? [] : outbox.mailsTo(email), areSent: outbox.isEmptied }),
});
