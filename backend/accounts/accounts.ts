import { randomBytes } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { jwtVerify, SignJWT } from "jose";
import type { UserPreference, UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../attempts.ts";
import { transaction } from "../database.ts";
import { secretOf } from "../data-secret.ts";
import { Refusal } from "../refusal.ts";
import { hashPassword, passwordMatches } from "./passwords.ts";

/** What leads to a person, once a code has proved that it does. */
export type Credential = { email: string } | { mobileNumber: string };

interface Row {
  id: number;
  firstName: string;
  lastName: string;
  email: string;
  mobileNumber: string | null;
  password: Uint8Array;
  preferences: string | null;
  /** A code has proved it. */
  emailVerified: number;
  mobileVerified: number;
}

/** Users and their sessions. A token names a session, so signing out ends it everywhere. */
export class Accounts {
  readonly #database: DatabaseSync;
  readonly #secret: Uint8Array;
  readonly #attempts: Attempts;
  readonly #hasMailServer: boolean;

  /** Without a mail server nobody can prove an address: then whoever signs up with one owns it here. */
  constructor(database: DatabaseSync, folder: string, attempts: Attempts, hasMailServer: boolean) {
    this.#database = database;
    this.#hasMailServer = hasMailServer;
    this.#attempts = attempts;
    this.#secret = secretOf(folder);
    database.exec(`
      CREATE TABLE IF NOT EXISTS users (
        id INTEGER PRIMARY KEY AUTOINCREMENT, firstName TEXT NOT NULL, lastName TEXT NOT NULL,
        email TEXT NOT NULL UNIQUE, mobileNumber TEXT, password BLOB NOT NULL, preferences TEXT,
        emailVerified INTEGER NOT NULL DEFAULT 0, mobileVerified INTEGER NOT NULL DEFAULT 0
      ) STRICT;
      CREATE TABLE IF NOT EXISTS sessions (id TEXT PRIMARY KEY, userId INTEGER NOT NULL REFERENCES users ON DELETE CASCADE) STRICT;
    `);
  }

  async signUp(fullName: string, email: string, password: string, address: string) {
    this.#attempts.expect(`new accounts from ${address}`, manyFromOneAddress);
    const [firstName = "", ...rest] = fullName.split(/\s+/);
    const hash = await hashPassword(password);
    if (this.#rowOf("email", email)) throw new Refusal("This email address has an account. Sign in instead", 409);
    this.#database
      .prepare("INSERT INTO users (firstName, lastName, email, password) VALUES (?, ?, ?, ?)")
      .run(firstName, rest.join(" "), email, hash);
    const session = await this.#startSession(email);
    this.#attempts.addNewcomer(session.user.id);
    return session;
  }

  async signIn(email: string, password: string, address: string) {
    if (!(await this.#isRight(email, password, address))) throw new Refusal("Wrong email address or password", 403);
    return this.#startSession(email);
  }

  async userOfToken(token: string): Promise<UserRecord | null> {
    const session = await this.#sessionOf(token);
    const row = session && this.#rowOf("id", session.userId);
    return row ? this.#userOf(row) : null;
  }

  hasAccount(email: string) {
    return !!this.#rowOf("email", email.toLowerCase());
  }

  async signOut(token: string) {
    const session = await this.#sessionOf(token);
    if (session) this.#database.prepare("DELETE FROM sessions WHERE id = ?").run(session.id);
  }

  async expectPassword({ email }: UserRecord, password: string, address: string) {
    if (!(await this.#isRight(email, password, address))) throw new Refusal("Wrong password", 403);
  }

  /** After a few wrong passwords the next one has to wait. */
  async #isRight(email: string, password: string, address: string) {
    const counted = [`passwords of ${email} from ${address}`, `passwords from ${address}`] as const;
    this.#attempts.expect(counted[0], { most: 5, within: 5 * 60_000 });
    this.#attempts.expect(counted[1], manyFromOneAddress);
    const row = this.#rowOf("email", email);
    // An unknown address takes as long as a wrong password, so that neither tells which addresses have accounts.
    const isRight = (await passwordMatches(password, row?.password ?? new Uint8Array(48))) && row !== undefined;
    if (isRight) for (const who of counted) this.#attempts.takeBack(who);
    return isRight;
  }

  /** All other sessions end: somebody else may know the old password. This one goes on, also in a meeting. */
  async changePassword({ id }: UserRecord, password: string, token: string) {
    const hash = await hashPassword(password);
    const session = await this.#sessionOf(token);
    transaction(this.#database, () => {
      this.#database.prepare("UPDATE users SET password = ? WHERE id = ?").run(hash, id);
      this.#database.prepare("DELETE FROM sessions WHERE userId = ? AND id <> ?").run(id, session?.id ?? "");
    });
  }

  rename(userId: number, firstName: string, lastName: string) {
    this.#database
      .prepare("UPDATE users SET firstName = ?, lastName = ? WHERE id = ?")
      .run(firstName, lastName, userId);
    return this.#userOf(this.#rowOf("id", userId) as Row);
  }

  /** The address or number is the user's: a code has proved it. */
  link(userId: number, credential: Credential) {
    const isEmail = "email" in credential;
    const [column, value] = isEmail ? ["email", credential.email] : ["mobileNumber", credential.mobileNumber];
    const other = this.#database.prepare(`SELECT id FROM users WHERE ${column} = ? AND id <> ?`).get(value, userId);
    if (other) throw new Refusal(`Another account has this ${isEmail ? "address" : "number"}`, 409);
    const mark = isEmail ? "emailVerified" : "mobileVerified";
    this.#database.prepare(`UPDATE users SET ${column} = ?, ${mark} = 1 WHERE id = ?`).run(value, userId);
    return this.#userOf(this.#rowOf("id", userId) as Row);
  }

  /** Sessions and events go with their user. */
  delete({ id }: UserRecord) {
    this.#database.prepare("DELETE FROM users WHERE id = ?").run(id);
  }

  preferencesOf(userId: number) {
    const stored = this.#rowOf("id", userId)?.preferences;
    return stored ? (JSON.parse(stored) as UserPreference) : null;
  }

  setPreferences(userId: number, preferences: UserPreference) {
    this.#database.prepare("UPDATE users SET preferences = ? WHERE id = ?").run(JSON.stringify(preferences), userId);
  }

  async #startSession(email: string) {
    const user = this.#userOf(this.#rowOf("email", email) as Row);
    const id = randomBytes(16).toString("base64url");
    this.#database.prepare("INSERT INTO sessions (id, userId) VALUES (?, ?)").run(id, user.id);
    const token = await new SignJWT().setProtectedHeader({ alg: "HS256" }).setJti(id).setIssuedAt().sign(this.#secret);
    return { token, user };
  }

  async #sessionOf(token: string) {
    if (!token) return null;
    const id = await jwtVerify(token, this.#secret, { algorithms: ["HS256"] }).then(
      ({ payload }) => payload.jti ?? "",
      () => "",
    );
    const row = this.#database.prepare("SELECT id, userId FROM sessions WHERE id = ?").get(id);
    return row ? (row as unknown as { id: string; userId: number }) : null;
  }

  #userOf({ id, firstName, lastName, email, mobileNumber, ...row }: Row): UserRecord {
    const isEmailVerify = row.emailVerified === 1 || !this.#hasMailServer;
    return { id, firstName, lastName, email, mobileNumber, isEmailVerify, isMobileVerify: row.mobileVerified === 1 };
  }

  #rowOf(column: "id" | "email", value: string | number) {
    return this.#database.prepare(`SELECT * FROM users WHERE ${column} = ?`).get(value) as unknown as Row | undefined;
  }
}

/** A whole school may stand behind one address. */
const manyFromOneAddress = { most: 100, within: 60_000 };
