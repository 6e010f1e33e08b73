import { randomBytes } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { jwtVerify, type JWTPayload, SignJWT } from "jose";
import type { UserPreference, UserRecord } from "../../protocol/user-record.ts";
import { atMost } from "../brakes/at-most.ts";
import { type Attempts, ofNetwork, payersOf } from "../brakes/attempts.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { transaction } from "../database.ts";
import { secretOf } from "../data-secret.ts";
import { Listeners } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import { Seal } from "../sealed.ts";
import { hashPassword, passwordMatches, saltLength } from "./passwords.ts";
import { Sessions } from "./sessions.ts";

/** An email address or phone number that a code has proved to be its owner's. */
export type Credential = { email: string } | { mobileNumber: string };

/** The address of an account, or empty while its user hasn't proved to own it. */
export const provedEmailOf = (user: UserRecord | null) => (user?.isEmailVerify ? user.email.toLowerCase() : "");

interface Row {
  id: number;
  firstName: string;
  lastName: string;
  email: string;
  mobileNumber: string | null;
  password: Uint8Array;
  preferences: string | null;
  /** 1 once a code has proved the address. */
  emailVerified: number;
  mobileVerified: number;
}

/** The accounts of users, and how they sign in. */
export class Accounts {
  readonly #database: DatabaseSync;
  readonly #sessions: Sessions;
  readonly #secret: Uint8Array;
  readonly #salts: Seal;
  readonly #neighbours: Seal;
  readonly #attempts: Attempts;
  readonly #hasMailServer: boolean;
  /** Addresses and the networks from which their owners have signed in. */
  readonly #known = new Set<string>();
  /** Called when an account's address was proved to be its user's own: without a mail server, as soon as it is made. */
  readonly proved = new Listeners<[userId: number, email: string]>();
  /** Called when one of a user's sessions has ended, or all of them. */
  readonly signedOut = new Listeners<[userId: number]>();

  /** Without a mail server nobody can prove an address: then whoever signs up with one owns it here. */
  constructor(
    database: DatabaseSync,
    quickDatabase: DatabaseSync,
    folder: string,
    attempts: Attempts,
    hasMailServer: boolean,
  ) {
    this.#database = database;
    this.#hasMailServer = hasMailServer;
    this.#attempts = attempts;
    this.#secret = secretOf(folder);
    this.#salts = new Seal(this.#secret, "salts");
    this.#neighbours = new Seal(this.#secret, "accounts made together");
    database.exec(`
      CREATE TABLE IF NOT EXISTS users (
        id INTEGER PRIMARY KEY AUTOINCREMENT, firstName TEXT NOT NULL, lastName TEXT NOT NULL,
        email TEXT NOT NULL, mobileNumber TEXT, password BLOB NOT NULL, preferences TEXT,
        emailVerified INTEGER NOT NULL DEFAULT 0, mobileVerified INTEGER NOT NULL DEFAULT 0, madeWith TEXT
      ) STRICT;
      CREATE INDEX IF NOT EXISTS usersByEmail ON users (email);
    `);
    this.#sessions = new Sessions(database, quickDatabase, this.#secret);
  }

  async signUp(fullName: string, email: string, password: string, network: string, device: string) {
    this.#attempts.expectFrom({ userId: null, network }, "new accounts", newAccounts);
    const [firstName = "", ...rest] = fullName.split(/\s+/);
    const own = await this.#ownAccount(device, email, password, network);
    if (own) return this.#startSession(own.id);
    const hash = await hashPassword(password, this.#saltFor(email), network);
    const [owner] = this.#claimsOf(email);
    if (owner && (owner.emailVerified || !this.#hasMailServer))
      throw new Refusal("This email address has an account. Sign in instead", 409);
    const { lastInsertRowid } = this.#database
      .prepare("INSERT INTO users (firstName, lastName, email, password, madeWith) VALUES (?, ?, ?, ?, ?)")
      .run(firstName, rest.join(" "), email, hash, this.#neighboursToday(network));
    const userId = Number(lastInsertRowid);
    this.#attempts.addNewcomer(userId, network);
    if (!this.#hasMailServer) this.proved.call(userId, email);
    return this.#startSession(userId);
  }

  /** Hash that all accounts made today around this network share. The database doesn't say which network it is. */
  #neighboursToday(network: string) {
    const today = new Date().toISOString().slice(0, 10);
    return this.#neighbours
      .hash(`${today} ${payersOf(network).at(-1) ?? ""}`)
      .toString("hex")
      .slice(0, 16);
  }

  madeWith(userId: number) {
    const row = this.#database.prepare("SELECT madeWith FROM users WHERE id = ?").get(userId);
    return (row?.["madeWith"] ?? null) as string | null;
  }

  /**
   * The account that this browser has made for the address, for somebody who fills in the form once more. On any other
   * browser an unproved account may be a stranger's, who chose a common password.
   */
  async #ownAccount(device: string, email: string, password: string, network: string) {
    const { sub, jti = "" } = await this.#markOf(device);
    const row = this.#rowOf(Number(sub));
    if (row?.email !== email) return null;
    const find = async () => ((await passwordMatches(password, row.password, network)) ? row : null);
    return this.#attempts.guess([{ who: `passwords on ${jti}`, ...onOwnDevice }], find);
  }

  async signIn(email: string, password: string, network: string, device: string) {
    const row = await this.#guessed(email, network, () => this.#claimWith(password, email, network), device);
    if (!row) throw new Refusal("Wrong email address or password", 403);
    return this.#startSession(row.id);
  }

  async userOfToken(token: string): Promise<UserRecord | null> {
    const session = await this.#sessions.of(token);
    const row = session && this.#rowOf(session.userId);
    return row ? this.#userOf(row) : null;
  }

  /** Whether somebody's account has proved this address. */
  hasProved(email: string) {
    const [owner] = this.#claimsOf(email.toLowerCase());
    return !!owner && this.#userOf(owner).isEmailVerify;
  }

  /** Whether an account has proved its address. Without that it sends nothing to strangers. */
  isProved(userId: number) {
    const row = this.#rowOf(userId);
    return !!row && this.#userOf(row).isEmailVerify;
  }

  async signOut(token: string) {
    const session = await this.#sessions.of(token);
    if (!session) return;
    this.#sessions.end(session);
    this.signedOut.call(session.userId);
  }

  /** Refuses a wrong password. The `wanted` new one will do: whoever missed the answer to a change asks again. */
  async expectPassword({ id, email }: UserRecord, password: string, network: string, wanted = password) {
    const row = this.#rowOf(id) ?? null;
    const isRight = async (given: string) => !!row && passwordMatches(given, row.password, network);
    const find = async () =>
      (await isRight(password)) || (wanted !== password && (await isRight(wanted))) ? row : null;
    if (!(await this.#guessed(email, network, find))) throw new Refusal("Wrong password", 403);
  }

  /** The salt that accounts with one address share, so that one hash finds the right one of however many. */
  #saltFor(email: string) {
    return this.#salts.hash(email).subarray(0, saltLength);
  }

  async #claimWith(password: string, email: string, network: string) {
    const salts = this.#database
      .prepare(
        `SELECT substr(password, 1, ${String(saltLength)}) AS salt FROM users WHERE email = ?
         GROUP BY salt ORDER BY min(id) LIMIT 10`, // accounts of earlier versions have their own
      )
      .all(email)
      .map(({ salt }) => salt as Uint8Array);
    const found: Row[] = [];
    // An unknown address takes as long as a wrong password, so that neither tells which addresses have accounts.
    for (const salt of salts.length ? salts : [this.#saltFor(email)]) {
      const hash = await hashPassword(password, salt, network);
      found.push(...this.#claimsOf(email, hash));
    }
    return found.find(({ emailVerified }) => emailVerified) ?? found[0] ?? null;
  }

  /** The account that a password opens. After a few wrong guesses the next has to wait. */
  async #guessed(email: string, network: string, find: () => Promise<Row | null>, device = "") {
    const here = `passwords of ${email} from ${network}`;
    // Where an address's owner has signed in before, guesses made elsewhere don't hold them up.
    const { sub, jti = "" } = await this.#markOf(device);
    const known = sub === email ? `passwords on ${jti}` : this.#known.has(here) && `${here}, where they are known`;
    const limits = known
      ? [{ who: known, ...onOwnDevice }]
      : [
          { who: here, most: 5, within: 5 * minute },
          { who: `passwords from ${network}`, most: 200, within: minute, ...ofNetwork }, // a school signs in at once, and some mistype
          { who: `passwords of ${email}`, most: 300, within: 60 * minute }, // guesses come from many networks, too
        ];
    const guess = () => this.#attempts.guess(limits, find);
    // Guesses count from their turn on, as a whole school signs in at once. Known devices don't wait in line.
    const found = await (known ? guess() : inTurn(network, guess));
    if (found && this.#userOf(found).isEmailVerify) this.#remember(here);
    return found;
  }

  #remember(here: string) {
    if (this.#known.size === mostKnown) this.#known.clear();
    this.#known.add(here);
  }

  /**
   * Marks a device on which the owner of the address has signed in, or somebody who knows the password if the address
   * isn't proved. The mark outlives a sign-out and opens nothing.
   */
  #markDevice({ id, email, isEmailVerify }: UserRecord) {
    const mark = new SignJWT().setProtectedHeader({ alg: "HS256" }).setSubject(isEmailVerify ? email : String(id));
    return mark.setJti(randomBytes(16).toString("base64url")).sign(this.#secret);
  }

  #markOf(device: string): Promise<JWTPayload> {
    return jwtVerify(device, this.#secret, { algorithms: ["HS256"] }).then(
      ({ payload }) => payload,
      () => ({}),
    );
  }

  /** Changes the password and ends all other sessions, as somebody else may know the old one. */
  async changePassword({ id, email }: UserRecord, password: string, token: string) {
    const hash = await hashPassword(password, this.#saltFor(email), String(id));
    const session = await this.#sessions.of(token);
    transaction(this.#database, () => {
      this.#database.prepare("UPDATE users SET password = ? WHERE id = ?").run(hash, id);
      this.#sessions.endAllBut(session, id);
    });
    this.signedOut.call(id);
  }

  rename(userId: number, firstName: string, lastName: string) {
    this.#database
      .prepare("UPDATE users SET firstName = ?, lastName = ? WHERE id = ?")
      .run(firstName, lastName, userId);
    return this.#userOf(this.#rowOf(userId) as Row);
  }

  /** Gives the user a proved address or number, also if others have claimed it without a proof. */
  link(userId: number, credential: Credential) {
    const isEmail = "email" in credential;
    const [column, value] = isEmail ? ["email", credential.email] : ["mobileNumber", credential.mobileNumber];
    const mark = isEmail ? "emailVerified" : "mobileVerified";
    const isOwned = this.#hasMailServer ? `AND ${mark} = 1` : "";
    const other = this.#database
      .prepare(`SELECT id FROM users WHERE ${column} = ? AND id <> ? ${isOwned}`)
      .get(value, userId);
    if (other) throw new Refusal(`Another account has this ${isEmail ? "address" : "number"}`, 409);
    this.#database.prepare(`UPDATE users SET ${column} = ?, ${mark} = 1 WHERE id = ?`).run(value, userId);
    if (isEmail) this.proved.call(userId, value);
    return this.#userOf(this.#rowOf(userId) as Row);
  }

  /** Deletes a user's sessions and events with them. */
  delete({ id }: UserRecord) {
    this.#database.prepare("DELETE FROM users WHERE id = ?").run(id);
    this.signedOut.call(id);
  }

  preferencesOf(userId: number) {
    const stored = this.#rowOf(userId)?.preferences;
    return stored ? unlessDamaged(`preferences ${String(userId)}`, () => JSON.parse(stored) as UserPreference) : null;
  }

  setPreferences(userId: number, preferences: UserPreference) {
    this.#database.prepare("UPDATE users SET preferences = ? WHERE id = ?").run(JSON.stringify(preferences), userId);
  }

  async #startSession(userId: number) {
    const token = await this.#sessions.start(userId);
    const user = this.#userOf(this.#rowOf(userId) as Row);
    return { token, user, device: await this.#markDevice(user) };
  }

  #userOf({ id, firstName, lastName, email, mobileNumber, ...row }: Row): UserRecord {
    const isEmailVerify = row.emailVerified === 1 || (!this.#hasMailServer && this.#claimsOf(email).length === 1);
    return { id, firstName, lastName, email, mobileNumber, isEmailVerify, isMobileVerify: row.mobileVerified === 1 };
  }

  #rowOf(id: number) {
    return this.#database.prepare("SELECT * FROM users WHERE id = ?").get(id) as unknown as Row | undefined;
  }

  /** Accounts with this address: the one that has proved it, then the latest. Anybody can sign up with any address. */
  #claimsOf(email: string, password: Uint8Array | null = null) {
    return this.#database
      .prepare(
        `SELECT * FROM users WHERE email = ?1 AND (?2 IS NULL OR password = ?2)
         ORDER BY emailVerified DESC, id DESC LIMIT 5`,
      )
      .all(email, password) as unknown as Row[];
  }
}

const minute = 60_000;
const inTurn = atMost(2);
const onOwnDevice = { most: 20, within: 5 * minute };
const mostKnown = 100_000;
/** A whole school may sign up in one lesson, and some of it twice. */
const newAccounts = { network: 3000, all: 20_000, within: 10 * minute };
