import { randomInt, timingSafeEqual } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { Refusal } from "../refusal.ts";
import type { Seal } from "../sealed.ts";

const minute = 60_000;
export const goodFor = 10 * minute;
const [pause, lock] = [minute, 15 * minute];
const mostWrong = 5;

interface Row {
  /** An email address or a phone number. */
  credential: string;
  hash: Uint8Array;
  sentAt: number;
  wrong: number;
  /** When codes count again after too many wrong ones; 0 while they count. */
  blockedUntil: number;
}

/** Six digits that prove who reads the mails of an address or holds a phone. A user has one at a time. */
export class CredentialCodes {
  readonly #database: DatabaseSync;
  readonly #seal: Seal;

  constructor(database: DatabaseSync, seal: Seal) {
    this.#database = database;
    this.#seal = seal;
    database.exec(`
      CREATE TABLE IF NOT EXISTS credentialCodes (
        userId INTEGER PRIMARY KEY REFERENCES users ON DELETE CASCADE, credential TEXT NOT NULL, hash BLOB NOT NULL,
        sentAt INTEGER NOT NULL, wrong INTEGER NOT NULL, blockedUntil INTEGER NOT NULL
      ) STRICT;
    `);
  }

  /** Refuses while the last code is new or the user is locked out. `wayTo` tells how codes come to an address. */
  expectPause(userId: number, wayTo: (credential: string) => string) {
    const last = this.#lastOf(userId);
    if (!last || last.sentAt + pause <= Date.now()) return;
    const waitSeconds = Math.ceil((last.sentAt + pause - Date.now()) / 1000);
    const { credential: sentTo } = last;
    const details = { code: "OTP_COOLDOWN", waitSeconds, sentTo, sentBy: wayTo(sentTo) };
    throw new Refusal(`Wait ${String(waitSeconds)} s for the next code`, 429, details);
  }

  /** Makes a new code for this user and this address. The one before no longer counts. */
  create(userId: number, credential: string) {
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    this.#database
      .prepare("REPLACE INTO credentialCodes VALUES (?, ?, ?, ?, ?, 0)")
      .run(userId, credential, this.#hash(userId, credential, code), Date.now(), this.#lastOf(userId)?.wrong ?? 0);
    return code;
  }

  /** Accepts the right code once, and refuses others. */
  expect(userId: number, credential: string, code: string) {
    const last = this.#lastOf(userId);
    if (last?.credential !== credential || last.sentAt + goodFor < Date.now())
      throw new Refusal("This code is no longer valid. Ask for a new one", 410, { code: "OTP_EXPIRED" });
    if (!timingSafeEqual(this.#hash(userId, credential, code), last.hash))
      throw this.#countWrong(userId, last.wrong + 1);
    this.forget(userId);
  }

  /** Drops a code that never left, or has done its work. */
  forget(userId: number) {
    this.#database.prepare("DELETE FROM credentialCodes WHERE userId = ?").run(userId);
  }

  #countWrong(userId: number, wrong: number) {
    const isTooMuch = wrong >= mostWrong;
    const blockedUntil = isTooMuch ? Date.now() + lock : 0;
    this.#database
      .prepare("UPDATE credentialCodes SET wrong = ?, blockedUntil = ? WHERE userId = ?")
      .run(isTooMuch ? 0 : wrong, blockedUntil, userId);
    return isTooMuch ? blocked(blockedUntil) : new Refusal("This code isn't right. Check it and try again", 403);
  }

  /** The user's last code, if any. Refuses while the user is locked out. */
  #lastOf(userId: number) {
    const row = this.#database.prepare("SELECT * FROM credentialCodes WHERE userId = ?").get(userId);
    const last = row as unknown as Row | undefined;
    if (last && last.blockedUntil > Date.now()) throw blocked(last.blockedUntil);
    return last;
  }

  #hash = (userId: number, credential: string, code: string) =>
    this.#seal.hash(`${String(userId)} ${credential} ${code}`);
}

const blocked = (blockedUntil: number) =>
  new Refusal("Too many wrong codes. Try again in a quarter of an hour", 429, { code: "OTP_BLOCKED", blockedUntil });
