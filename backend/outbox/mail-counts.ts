import type { DatabaseSync } from "node:sqlite";
import { Refusal } from "../refusal.ts";

/** Who mails are counted for: the host, and the event that they are about. */
export interface MailingEvent {
  userId: number;
  eventId: number;
}

const day = 24 * 60 * 60_000;
/** Mails to one address in a day: more than a host needs who moves an event twice and reminds people several times. */
const [mostOfEvent, mostOfHost] = [12, 60];
/** Mails to one mailbox under all its names: a class may share their teacher's. */
const mostToMailbox = 200;
/** Mails of one host to everybody in a day: twenty to each person of a full hall. */
const mostInAll = 60_000;

/** How many people a host may invite. Strangers get these mails from the platform's own address. */
export const fewInvitations = {
  person: 10_000,
  newcomer: 3000, // a full hall
  network: 10_000,
  all: 400_000,
  within: day,
  words: "Many people were invited today",
};
/** How many people a host may tell of changes: those who were invited, each a few times. */
export const fewTold = {
  ...fewInvitations,
  person: 50_000,
  newcomer: 50_000,
  network: 50_000,
  words: "Many people were told of changes today",
};

/** Refuses mails to strangers in the name of a host whose address isn't proved and may be anybody's. */
export const notProved = () => new Refusal("Verify your email address in your profile first", 403);

/** Refuses a mail of which every recipient has had enough today. */
export const enoughMails = () =>
  new Refusal("This would send another email to people who got many of yours today. Try again tomorrow", 429);

/** Counts how often each host has written to somebody today, so that no mailbox is flooded. */
export class MailCounts {
  readonly #database: DatabaseSync;
  readonly #inAll = new Map<number, number>();
  #today = 0;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS mailCounts (
        day INTEGER NOT NULL, userId INTEGER NOT NULL, recipient TEXT NOT NULL, eventId INTEGER NOT NULL,
        count INTEGER NOT NULL, PRIMARY KEY (day, userId, recipient, eventId)
      ) STRICT, WITHOUT ROWID;
    `);
  }

  /**
   * Counts one more mail to somebody. False when they, or all together, have had enough of this host today. Answers to
   * a registration and the last mail of an event may exceed the event's own limit.
   */
  add(
    { userId, eventId }: MailingEvent,
    recipient: string,
    { isAnswer, isLast }: Record<"isAnswer" | "isLast", boolean>,
  ) {
    this.#followDay();
    const isNeeded = isAnswer || isLast;
    const inAll = this.#inAll.get(userId) ?? 0;
    const had = this.#had(userId, recipient, eventId);
    const mailbox = mailboxOf(recipient);
    const isEnough =
      (!isAnswer && inAll >= mostInAll) ||
      had.ofHost >= mostOfHost ||
      (!isNeeded && had.ofEvent >= mostOfEvent) ||
      (mailbox !== null && this.#had(userId, mailbox, 0).ofHost >= mostToMailbox);
    if (isEnough) return false;
    if (!isAnswer) this.#inAll.set(userId, inAll + 1);
    this.#count(userId, recipient, isNeeded ? 0 : eventId);
    if (mailbox) this.#count(userId, mailbox, 0);
    return true;
  }

  #had(userId: number, recipient: string, eventId: number) {
    const row = this.#database
      .prepare(
        `SELECT total(count) AS ofHost, total(iif(eventId = ?, count, 0)) AS ofEvent FROM mailCounts
         WHERE day = ? AND userId = ? AND recipient = ?`,
      )
      .get(eventId, this.#today, userId, recipient);
    return { ofHost: Number(row?.["ofHost"]), ofEvent: Number(row?.["ofEvent"]) };
  }

  #count(userId: number, recipient: string, eventId: number) {
    this.#database
      .prepare("INSERT INTO mailCounts VALUES (?, ?, ?, ?, 1) ON CONFLICT DO UPDATE SET count = count + 1")
      .run(this.#today, userId, recipient, eventId);
  }

  #followDay() {
    const today = Math.floor(Date.now() / day);
    if (today === this.#today) return;
    this.#today = today;
    this.#inAll.clear();
    this.#database.prepare("DELETE FROM mailCounts WHERE day < ?").run(today);
  }
}

/** The mailbox behind names such as "ada+news@example.com" or "a.da@gmail.com"; null for a plain one. */
function mailboxOf(address: string) {
  const [name = "", host = ""] = address.split("@");
  const [plain = ""] = name.split("+");
  const mailbox = /^(gmail|googlemail)\.com$/.test(host) ? plain.replaceAll(".", "") : plain;
  return mailbox === name ? null : `mailbox ${mailbox}@${host}`;
}
