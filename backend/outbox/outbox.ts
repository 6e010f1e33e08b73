import { hash } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import * as v from "valibot";
import { emailAddress } from "../../protocol/email-address.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { Mail, outboxCalls } from "../../protocol/rest/outbox-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { transaction } from "../database.ts";
import { filled, type Values } from "./filled.ts";
import { MailCounts, type MailingEvent } from "./mail-counts.ts";

export interface Letter extends Pick<Mail, "from" | "subject" | "html"> {
  /** Left out for people's mails, which the platform sends for them, whatever their name. */
  isOurOwn?: true;
  /** For programs that show no markup. If left out, it is made of `html`. */
  text?: string | undefined;
  /** Who gets the answer, if it isn't the platform. */
  replyTo?: string | undefined;
  attachments?: readonly Attachment[] | undefined;
}

/** A small text, such as a calendar entry. */
export interface Attachment {
  name: string;
  /** Such as "text/calendar". */
  type: string;
  content: string;
}

export interface NewMail extends Letter {
  /**
   * Who asked for the mail and waits for it now, as for a code; see `attempts.payerOf`. It goes before all others, one
   * of each asker in turn.
   */
  awaitedBy?: string | undefined;
  /** It answers a registration, which was counted where it came from. So it doesn't use up what its host may write. */
  isAnswer?: boolean;
  /** What the mail is about, such as "webinar 12", for `waitingAbout`. */
  about?: string;
  /** It tells that the event won't take place, and is sent even after many mails of today. */
  isLast?: boolean;
  /** After this time the mail says nothing new: a mail server that was away until then doesn't get it. */
  goodUntil?: number;
  /** The event whose host writes: people who had many mails of theirs today get no more. */
  ofEvent?: MailingEvent | undefined;
}

/** An address. `values` replace words such as "{join_link}" for this recipient. Links into the page begin with "/". */
export type Recipient = string | { address: string; values: Values };

/** How many people get a mail, and how many are spared as they have had many of its host today. */
export interface SentTo {
  reached: number;
  spared: number;
}

/** A mail that the mail server has yet to take. */
export interface WaitingMail {
  id: number;
  sentAt: number;
  recipient: string;
  letter: Letter;
  values: Values;
  /** How often it was refused. */
  tries: number;
}

interface Row {
  id: number;
  sentAt: number;
  recipient: string;
  letter: string;
  recipientValues: string | null;
  tries: number;
}

/** How many mails of one letter have their turn in a second while others wait, too. */
const pace = 10;
const day = 24 * 60 * 60_000;
/** How much earlier than written a mail has its turn if somebody waits for it. */
const ahead = day;
const mostAskers = 100_000;
/** The most letters of text that somebody's list of mails brings at once. */
const mostShown = 2_000_000;

/**
 * The platform's mail. With a mail server it waits here until that has taken it. Otherwise it stays for a year, for
 * whoever has an account with the address. A letter to thousands is kept once.
 */
export class Outbox {
  readonly #database: DatabaseSync;
  readonly #sentDatabase: DatabaseSync;
  readonly #counts: MailCounts;
  /** When the last mail that each asker waits for has its turn. */
  readonly #awaited = new Map<string, number>();
  /** Whether a mail server takes the mails away. */
  readonly isEmptied: boolean;
  /** Called when mails are due. */
  onWaiting = () => {};

  #tidiedAt = 0;

  /** `sentDatabase` notes what has left, and needn't wait for the disk, as mails leave by the thousand. */
  constructor(database: DatabaseSync, sentDatabase: DatabaseSync, isEmptied: boolean) {
    this.#database = database;
    this.#sentDatabase = sentDatabase;
    this.#counts = new MailCounts(database);
    this.isEmptied = isEmptied;
    database.exec(`
      CREATE TABLE IF NOT EXISTS letters (
        letterId INTEGER PRIMARY KEY, hash TEXT NOT NULL UNIQUE, about TEXT, letter TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS lettersAbout ON letters (about) WHERE about IS NOT NULL;
      CREATE TABLE IF NOT EXISTS mails (
        id INTEGER PRIMARY KEY AUTOINCREMENT, recipient TEXT NOT NULL, sentAt INTEGER NOT NULL,
        dueAt INTEGER, tries INTEGER NOT NULL DEFAULT 0,
        letterId INTEGER NOT NULL DEFAULT 0, recipientValues TEXT, turn INTEGER NOT NULL DEFAULT 0, goodUntil INTEGER
      ) STRICT;
      CREATE INDEX IF NOT EXISTS mailsOfRecipient ON mails (recipient, id);
      CREATE INDEX IF NOT EXISTS mailsOfLetter ON mails (letterId, turn);
      CREATE INDEX IF NOT EXISTS mailsByTurn ON mails (turn) WHERE dueAt IS NOT NULL;
      CREATE TRIGGER IF NOT EXISTS letterDone AFTER DELETE ON mails
        WHEN NOT EXISTS (SELECT 1 FROM mails WHERE letterId = OLD.letterId)
        BEGIN DELETE FROM letters WHERE letterId = OLD.letterId; END;
    `);
  }

  /** Sends to one or to many. An invalid address gets nothing. Thousands are written in parts, see `inParts`. */
  send(
    to: Recipient | readonly Recipient[],
    { awaitedBy, isAnswer = !!awaitedBy, isLast = false, about, goodUntil = 0, ofEvent, ...letter }: NewMail,
  ): SentTo {
    const addressed = [to]
      .flat()
      .map((one) => (typeof one === "string" ? { address: one, values: null } : one))
      .flatMap(({ address, values }) => {
        const checked = v.safeParse(emailAddress, address);
        return checked.success ? { address: checked.output, values } : [];
      });
    const now = Date.now();
    this.#tidyUp(now);
    const reached = transaction(this.#database, () => {
      const recipients = addressed.filter(
        ({ address }) => !ofEvent || this.#counts.add(ofEvent, address, { isAnswer, isLast }),
      );
      if (!recipients.length) return 0;
      const letterId = this.#keep(letter, about);
      const add = this.#database.prepare(
        "INSERT INTO mails (recipient, sentAt, dueAt, letterId, recipientValues, turn, goodUntil) VALUES (?, ?, ?, ?, ?, ?, ?)",
      );
      // A letter to thousands lets others pass: its later mails have their turn as if they had been written later.
      let turn = awaitedBy
        ? Math.max(now - ahead, this.#awaited.get(awaitedBy) ?? 0)
        : Math.max(now, this.#lastTurnOf(letterId));
      for (const { address, values } of recipients) {
        turn += 1000 / pace;
        const own = values && JSON.stringify(values);
        // Mails that are written after the event are meant to arrive all the same.
        add.run(address, now, this.isEmptied ? now : null, letterId, own, turn, goodUntil > now ? goodUntil : null);
      }
      if (this.#awaited.size === mostAskers) this.#awaited.clear();
      if (awaitedBy) this.#awaited.set(awaitedBy, turn);
      return recipients.length;
    });
    if (reached) queueMicrotask(() => this.onWaiting()); // when the transaction around this one is over, too
    return { reached, spared: addressed.length - reached };
  }

  /** The next mail to send. Those that stayed here before there was a mail server are old and stay. */
  next(underway: ReadonlySet<number>): WaitingMail | null {
    const now = Date.now();
    const row = this.#database
      .prepare(
        `SELECT mails.*, letter FROM mails JOIN letters USING (letterId)
         WHERE dueAt <= ? AND ifnull(goodUntil > ?, 1) AND id NOT IN (SELECT value FROM json_each(?))
         ORDER BY turn LIMIT 1`,
      )
      .get(now, now, JSON.stringify([...underway])) as unknown as Row | undefined;
    if (!row) return null;
    const mail = mailOf(row);
    if (mail) return mail;
    this.remove(row.id); // nobody can send it
    return this.next(underway);
  }

  /** Deletes mails that would arrive too late. */
  dropLate() {
    this.#sentDatabase
      .prepare(
        "DELETE FROM mails WHERE id IN (SELECT id FROM mails WHERE dueAt IS NOT NULL AND goodUntil <= ? LIMIT 10000)",
      )
      .run(Date.now());
  }

  /** How many mails about something have yet to leave. */
  waitingAbout(about: string) {
    const row = this.#database
      .prepare(
        "SELECT count(*) AS count FROM mails JOIN letters USING (letterId) WHERE about = ? AND dueAt IS NOT NULL",
      )
      .get(about);
    return Number(row?.["count"]);
  }

  postpone(id: number, pause: number) {
    const dueAt = Date.now() + pause;
    this.#sentDatabase
      .prepare("UPDATE mails SET dueAt = ?, turn = ?, tries = tries + 1 WHERE id = ?")
      .run(dueAt, dueAt, id);
  }

  remove(id: number) {
    this.#sentDatabase.prepare("DELETE FROM mails WHERE id = ?").run(id);
  }

  forget(recipient: string) {
    this.#database.prepare("DELETE FROM mails WHERE recipient = ?").run(recipient.toLowerCase());
  }

  /** The latest mails to this address. */
  mailsTo(recipient: string): Mail[] {
    const rows = this.#database
      .prepare(
        `SELECT mails.*, letter FROM mails JOIN letters USING (letterId)
         WHERE recipient = ? ORDER BY id DESC LIMIT 200`,
      )
      .iterate(recipient.toLowerCase()) as Iterable<unknown>;
    const mails: Mail[] = [];
    let length = 0;
    for (const row of rows) {
      const mail = mailOf(row as Row);
      if (!mail) continue;
      const { id, sentAt, letter, values } = mail;
      const html = filled(letter.html, values, "markup");
      length += html.length;
      if (length > mostShown && mails.length) break;
      mails.push({ id, sentAt, from: letter.from, subject: filled(letter.subject, values), html });
    }
    return mails;
  }

  /** Deletes old mails: without a mail server nobody takes them away. */
  #tidyUp(now: number) {
    if (now - this.#tidiedAt < day) return;
    this.#tidiedAt = now;
    this.#database
      .prepare("DELETE FROM mails WHERE id IN (SELECT id FROM mails WHERE dueAt IS NULL AND sentAt < ? LIMIT 10000)")
      .run(now - 365 * day);
  }

  #lastTurnOf(letterId: number) {
    const last = this.#database.prepare("SELECT max(turn) AS turn FROM mails WHERE letterId = ?").get(letterId);
    return Number(last?.["turn"] ?? 0);
  }

  #keep(letter: Letter, about: string | undefined) {
    const text = JSON.stringify(letter);
    const known = hash("sha256", `${about ?? ""}\n${text}`);
    this.#database
      .prepare("INSERT INTO letters (hash, about, letter) VALUES (?, ?, ?) ON CONFLICT DO NOTHING")
      .run(known, about ?? null, text);
    return Number(this.#database.prepare("SELECT letterId FROM letters WHERE hash = ?").get(known)?.["letterId"]);
  }
}

const mailOf = ({ letter, recipientValues, ...mail }: Row) =>
  unlessDamaged(`mail ${String(mail.id)}`, (): WaitingMail => ({
    ...mail,
    letter: JSON.parse(letter) as Letter,
    values: JSON.parse(recipientValues ?? "{}") as Values,
  }));

export const outboxHandlers = ({ outbox }: { outbox: Outbox }): RestHandlers<typeof outboxCalls, UserRecord> => ({
  getMails: (_, user) => ({
    mails: outbox.isEmptied ? [] : outbox.mailsTo(provedEmailOf(user)),
    areSent: outbox.isEmptied,
  }),
});
