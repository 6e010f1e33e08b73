import { randomInt } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { setImmediate } from "node:timers/promises";
import { addressesOf } from "../../protocol/event-record.ts";
import type { RegistrationAnswers, registrationStatuses } from "../../protocol/rest/registration-calls.ts";
import { seatsOf } from "../../protocol/webinar/registration-rules.ts";
import type { Asker, Attempts } from "../brakes/attempts.ts";
import { someRows } from "../brakes/some-rows.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { transaction } from "../database.ts";
import type { StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";

export interface Registration {
  readonly registrationId: number;
  readonly eventId: number;
  /** In small letters. */
  readonly email: string;
  readonly name: string;
  /** "pending" holds a seat that isn't paid yet. */
  readonly status: (typeof registrationStatuses)[number];
  /** Opens the room. For a free seat, it is shown to whoever types the address. */
  readonly accessCode: string;
  /** Opens the room, too, and the stage for presenters. It only comes by mail, so it proves whose address it is. */
  readonly mailedCode: string | null;
  readonly registeredAt: number;
  /** In the smallest unit of the currency, or null for a free seat. */
  readonly price: number | null;
  readonly currency: string | null;
  readonly checkoutId: string | null;
  readonly checkoutUrl: string | null;
  /** The hash of the secret in the address to which the checkout leads back. */
  readonly sessionHash: string | null;
  readonly transactionId: string | null;
  /** The account or network that opened a checkout. */
  readonly payer: string | null;
}

type Fields = Partial<Omit<Registration, "registrationId"> & { answers: string }>;

/** Columns for lists of people, without their answers. */
const columns = [
  ...["registrationId", "eventId", "email", "name", "status", "accessCode", "mailedCode", "registeredAt"],
  ...["price", "currency", "checkoutId", "checkoutUrl", "sessionHash", "transactionId", "payer"],
].join(", ");

export type NewRegistration = Pick<Registration, "email" | "name"> & { answers: RegistrationAnswers } & Partial<
    Pick<Registration, "status" | "price" | "currency" | "sessionHash" | "payer">
  >;

/** A host, with all their webinars or with one of them. */
export interface Seller {
  userId: number;
  eventId?: number;
}

/** Somebody at the door, by their access code. */
export interface Attendee {
  /** Typed by whoever registered, so it proves nothing. */
  email: string;
  name: string;
  code: string;
  isPresenter: boolean;
}

/** Letters and digits that can't be mistaken for one another. */
const codeLetters = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";
/** Long enough that nobody finds one by trying, even among millions. A brake would keep out people with a real one. */
const codeLength = 12;
const freshCode = () => Array.from({ length: codeLength }, () => codeLetters[randomInt(codeLetters.length)]).join("");

/** The most people of one webinar, and bytes of their answers, which are only counted when somebody writes much. */
const [mostPeople, longAnswers, mostAnswers] = [50_000, 1000, 20_000_000];

const hasSeat = "status NOT IN ('rejected', 'cancelled')";
export const mayEnter = "status IN ('confirmed', 'paid')";
/** One condition for each code, as each has an index. */
const bearsCode = "(accessCode = ?1 OR mailedCode = ?1)";

/** The code for the address's owner, by mail or signed in. */
export const ownCodeOf = ({ mailedCode, accessCode }: Registration) => mailedCode ?? accessCode;

/** Whether somebody may enter. */
export const hasCode = ({ status }: Registration) => status === "confirmed" || status === "paid";

/** The people of a webinar. An address has one place in each. Whoever was rejected or never paid has no seat. */
export class Registrations {
  readonly #database: DatabaseSync;
  readonly #attempts: Attempts;

  constructor(database: DatabaseSync, attempts: Attempts) {
    this.#database = database;
    this.#attempts = attempts;
    database.exec(`
      CREATE TABLE IF NOT EXISTS registrations (
        registrationId INTEGER PRIMARY KEY AUTOINCREMENT,
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        email TEXT NOT NULL, name TEXT NOT NULL, status TEXT NOT NULL,
        accessCode TEXT NOT NULL UNIQUE, mailedCode TEXT UNIQUE,
        answers TEXT NOT NULL, registeredAt INTEGER NOT NULL,
        price INTEGER, currency TEXT, checkoutId TEXT, checkoutUrl TEXT, sessionHash TEXT UNIQUE, transactionId TEXT,
        payer TEXT, UNIQUE (eventId, email)
      ) STRICT;
      CREATE INDEX IF NOT EXISTS registrationsOfEvent ON registrations (eventId);
      CREATE INDEX IF NOT EXISTS seatsOfEvent ON registrations (eventId, status);
      CREATE INDEX IF NOT EXISTS registrationsOfAddress ON registrations (email);
      CREATE INDEX IF NOT EXISTS openCheckouts ON registrations (status) WHERE status = 'pending';
    `);
  }

  /** Adds somebody; null when all seats are taken. Whoever had given up or was rejected gets their old place. */
  add(event: StoredEvent, person: NewRegistration): Registration | null {
    const { email, name, answers, status = "confirmed", price = null, currency = null } = person;
    return transaction(this.#database, () => {
      if (this.freeSeats(event) <= 0) return null;
      const written = JSON.stringify(answers);
      if (written.length > longAnswers && this.#lengthOf(event.eventId) > mostAnswers)
        throw new Refusal("Please shorten your answers");
      this.#database.prepare("DELETE FROM registrations WHERE eventId = ? AND email = ?").run(event.eventId, email);
      this.#database
        .prepare(
          `INSERT INTO registrations
             (eventId, email, name, status, accessCode, mailedCode, answers, registeredAt, price, currency, sessionHash, payer)
           VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        )
        .run(
          event.eventId,
          email,
          name,
          status,
          freshCode(),
          status === "pending" ? null : freshCode(), // a paid ticket gets its code later
          written,
          Date.now(),
          price,
          currency,
          person.sessionHash ?? null,
          person.payer ?? null,
        );
      return this.byAddress(event.eventId, email);
    });
  }

  /** Lets somebody in; null when all seats are taken, as rejected people need a free one. A paid ticket stays paid. */
  admit(
    event: StoredEvent,
    { registrationId, status, transactionId }: Registration,
    fields: Fields = { status: transactionId === null ? "confirmed" : "paid" },
  ) {
    return transaction(this.#database, () =>
      ["rejected", "cancelled"].includes(status) && this.freeSeats(event) <= 0
        ? null
        : this.change(registrationId, fields),
    );
  }

  change(registrationId: number, fields: Fields) {
    const names = Object.keys(fields);
    this.#database
      .prepare(`UPDATE registrations SET ${names.map((name) => `${name} = ?`).join(", ")} WHERE registrationId = ?`)
      .run(...Object.values(fields), registrationId);
    return this.byId(registrationId);
  }

  /** Draws a mailed code for somebody who has none. */
  drawMailedCode(registration: Registration) {
    return this.change(registration.registrationId, { mailedCode: freshCode() }) ?? registration;
  }

  /** Deletes registrations before their event, little by little: a full hall at once would hold up all meetings. */
  async forget(eventId: number) {
    const some = this.#database.prepare(
      "DELETE FROM registrations WHERE registrationId IN (SELECT registrationId FROM registrations WHERE eventId = ? LIMIT 500)",
    );
    while (some.run(eventId).changes) await setImmediate();
  }

  byId(registrationId: number) {
    return this.#one("registrationId = ?", registrationId);
  }

  byAddress(eventId: number, email: string) {
    return this.#one("eventId = ? AND email = ?", eventId, email.toLowerCase());
  }

  /** The registrations of these addresses. */
  amongst(eventId: number, emails: Iterable<string>) {
    const found = this.#all(
      "eventId = ? AND email IN (SELECT value FROM json_each(?))",
      eventId,
      JSON.stringify([...emails]),
    );
    return new Map(found.map((one) => [one.email, one]));
  }

  bySession(sessionHash: string) {
    return this.#one("sessionHash = ?", sessionHash);
  }

  /** All registrations, the earliest first. */
  of(eventId: number) {
    return this.#all("eventId = ? ORDER BY registrationId", eventId);
  }

  /** Registrations with their answers, after the one with this id. */
  answersOf(eventId: number, after: number) {
    const rows = this.#database
      .prepare(
        `SELECT ${columns}, answers FROM registrations WHERE eventId = ? AND registrationId > ? ORDER BY registrationId`,
      )
      .iterate(eventId, after) as Iterable<unknown> as Iterable<Registration & { answers: string }>;
    return someRows(
      rows,
      ({ answers }) => answers,
      (row) => {
        const read = () => JSON.parse(row.answers) as RegistrationAnswers;
        return { ...row, answers: unlessDamaged(`registration ${String(row.registrationId)}`, read) ?? {} };
      },
    );
  }

  /** People who have a code. */
  comingTo(eventId: number) {
    return this.#all(`eventId = ? AND ${mayEnter} ORDER BY registrationId`, eventId);
  }

  /** People who hold a seat, also those who may have paid while nobody could ask the provider. */
  holdersOf(eventId: number) {
    return this.#all(`eventId = ? AND ${hasSeat} ORDER BY registrationId`, eventId);
  }

  byCode(accessCode: string, asker: Asker) {
    const code = accessCode.trim().toUpperCase();
    return this.#guessed(asker, code, { secret: "access code", most: 50 }, () => this.#one(bearsCode, code));
  }

  /** Registrations whose checkout is open. */
  unpaidOf({ userId, eventId }: Seller) {
    const [condition, id] =
      eventId === undefined
        ? ["eventId IN (SELECT eventId FROM events WHERE userId = ?)", userId]
        : ["eventId = ?", eventId];
    return this.#database
      .prepare(`SELECT registrationId FROM registrations WHERE ${condition} AND status = 'pending' ORDER BY 1`)
      .all(id)
      .map(({ registrationId }) => Number(registrationId));
  }

  /** Hosts with tickets that are being paid for. */
  sellingHosts() {
    return this.#database
      .prepare("SELECT DISTINCT userId FROM registrations JOIN events USING (eventId) WHERE status = 'pending'")
      .all()
      .map(({ userId }) => Number(userId));
  }

  /** Tickets that are being bought, by the people who hold them. */
  openCheckoutsOf(eventId: number) {
    return this.#database
      .prepare(
        "SELECT payer, count(*) AS held FROM registrations WHERE eventId = ? AND status = 'pending' GROUP BY payer",
      )
      .all(eventId);
  }

  /** Tickets that are paid, or may be while nobody could ask the provider. */
  paidOf(eventId: number) {
    return this.#count("eventId = ? AND status IN ('paid', 'pending')", eventId);
  }

  countOf(eventId: number) {
    return this.#count("eventId = ?", eventId);
  }

  seatsTaken(eventId: number) {
    return this.#count(`eventId = ? AND ${hasSeat}`, eventId);
  }

  freeSeats(event: StoredEvent) {
    return Math.min(seatsOf(event) ?? Infinity, mostPeople) - this.seatsTaken(event.eventId);
  }

  /** The person whom a code lets in. */
  attendeeOf({ eventId, presenterInviteList }: StoredEvent, accessCode: string, asker: Asker): Attendee | null {
    const code = accessCode.trim().toUpperCase();
    const found = this.#guessed(asker, code, { secret: `access code of ${String(eventId)}`, most: 1000 }, () =>
      this.#one(`${bearsCode} AND +eventId = ?2 AND ${mayEnter}`, code, eventId),
    );
    if (!found) return null;
    const isPresenter = found.mailedCode === code && addressesOf(presenterInviteList).includes(found.email);
    return { email: found.email, name: found.name, code, isPresenter };
  }

  /** Slows down guesses at the shorter codes of earlier versions: somebody would find one of very many within days. */
  #guessed(
    asker: Asker,
    code: string,
    { secret, most }: { secret: string; most: number },
    find: () => Registration | null,
  ) {
    if (!code) return null;
    if (code.length >= codeLength) return find();
    let found: Registration | null = null;
    this.#attempts.isRight(asker, secret, () => (found = find()) !== null, most);
    return found as Registration | null;
  }

  /** The codes for somebody's webinars, by event. */
  codesOf(email: string) {
    const found = email ? this.#all(`email = ? AND ${mayEnter}`, email.toLowerCase()) : [];
    return new Map(found.map((one) => [one.eventId, ownCodeOf(one)]));
  }

  /** The bytes of all answers in a webinar. */
  #lengthOf(eventId: number) {
    const row = this.#database
      .prepare("SELECT total(octet_length(answers)) AS bytes FROM registrations WHERE eventId = ?")
      .get(eventId);
    return Number(row?.["bytes"]);
  }

  #count(condition: string, ...values: (number | string)[]) {
    const row = this.#database.prepare(`SELECT count(*) AS count FROM registrations WHERE ${condition}`).get(...values);
    return Number(row?.["count"]);
  }

  #one(condition: string, ...values: (number | string)[]) {
    return this.#all(condition, ...values)[0] ?? null;
  }

  #all(condition: string, ...values: (number | string)[]) {
    const rows = this.#database.prepare(`SELECT ${columns} FROM registrations WHERE ${condition}`).all(...values);
    return rows as unknown as Registration[];
  }
}
