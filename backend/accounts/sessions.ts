import { randomBytes } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { jwtVerify, SignJWT } from "jose";
import { contained } from "../listeners.ts";

interface Session {
  id: string;
  userId: number;
  usedAt: number;
}

/** The sessions of users. A token names a session, so signing out ends it everywhere. */
export class Sessions {
  readonly #database: DatabaseSync;
  /** A second connection, for writes that mustn't wait for the disk. */
  readonly #quickDatabase: DatabaseSync;
  readonly #secret: Uint8Array;

  constructor(database: DatabaseSync, quickDatabase: DatabaseSync, secret: Uint8Array) {
    this.#database = database;
    this.#quickDatabase = quickDatabase;
    this.#secret = secret;
    database.exec(`
      CREATE TABLE IF NOT EXISTS sessions (
        id TEXT PRIMARY KEY, userId INTEGER NOT NULL REFERENCES users ON DELETE CASCADE, usedAt INTEGER NOT NULL DEFAULT 0
      ) STRICT;
      CREATE INDEX IF NOT EXISTS sessionsOfUser ON sessions (userId);
    `);
    database.prepare("DELETE FROM sessions WHERE usedAt < ?").run(Date.now() - longestRest);
  }

  /** Begins a session, and resolves with its token. If a user has very many, the oldest ends. */
  start(userId: number) {
    const id = randomBytes(16).toString("base64url");
    this.#database.prepare("INSERT INTO sessions (id, userId, usedAt) VALUES (?, ?, ?)").run(id, userId, Date.now());
    this.#database
      .prepare(
        `DELETE FROM sessions WHERE userId = ? AND rowid NOT IN (
           SELECT rowid FROM sessions WHERE userId = ? ORDER BY usedAt DESC, rowid DESC LIMIT ${String(mostSessions)}
         )`,
      )
      .run(userId, userId);
    return new SignJWT().setProtectedHeader({ alg: "HS256" }).setJti(id).setIssuedAt().sign(this.#secret);
  }

  /** The session that a token names; null when it has ended. */
  async of(token: string) {
    if (!token) return null;
    const id = await jwtVerify(token, this.#secret, { algorithms: ["HS256"] }).then(
      ({ payload }) => payload.jti ?? "",
      () => "",
    );
    const now = Date.now();
    const row = this.#database
      .prepare("SELECT id, userId, usedAt FROM sessions WHERE id = ? AND usedAt > ?")
      .get(id, now - longestRest);
    if (!row) return null;
    const session = row as unknown as Session;
    // Nobody is kept out by a full disk.
    if (session.usedAt < now - hour)
      void contained("Noting a session's use", () =>
        this.#quickDatabase.prepare("UPDATE sessions SET usedAt = ? WHERE id = ?").run(now, id),
      );
    return session;
  }

  end({ id }: Session) {
    this.#database.prepare("DELETE FROM sessions WHERE id = ?").run(id);
  }

  endAllBut(session: Session | null, userId: number) {
    this.#database.prepare("DELETE FROM sessions WHERE userId = ? AND id <> ?").run(userId, session?.id ?? "");
  }
}

const hour = 60 * 60_000;
const mostSessions = 100;
/**
 * A session that nobody uses for 40 days ends: somebody else may find it, on an old machine or a classroom's. Whoever
 * hosts once a month is still signed in.
 */
const longestRest = 40 * 24 * hour;
