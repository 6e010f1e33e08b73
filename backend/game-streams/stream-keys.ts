import { randomBytes } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import { unlessDamaged } from "../damaged-rows.ts";
import type { Seal } from "../sealed.ts";

/** Each account's key to its game stream, told only to its owner, as it lets anybody stream in the player's place. */
export class StreamKeys {
  readonly #database: DatabaseSync;
  readonly #seal: Seal;

  constructor(database: DatabaseSync, seal: Seal) {
    this.#database = database;
    this.#seal = seal;
    database.exec(`
      CREATE TABLE IF NOT EXISTS gameStreamKeys (
        userId INTEGER PRIMARY KEY REFERENCES users ON DELETE CASCADE, sealed BLOB NOT NULL, hash BLOB NOT NULL UNIQUE
      ) STRICT;
    `);
  }

  /** The key, drawn when it is first asked for. */
  keyOf(userId: number) {
    const row = this.#database.prepare("SELECT sealed FROM gameStreamKeys WHERE userId = ?").get(userId);
    const read = () => (row ? this.#seal.open(row["sealed"] as Uint8Array, userId) : null);
    return unlessDamaged(`stream key ${String(userId)}`, read) ?? this.draw(userId);
  }

  /** Draws a new key. The former one opens nothing any more. */
  draw(userId: number) {
    const key = randomBytes(18).toString("base64url");
    this.#database
      .prepare("REPLACE INTO gameStreamKeys VALUES (?, ?, ?)")
      .run(userId, this.#seal.close(key, userId), this.#seal.hash(key));
    return key;
  }

  ownerOf(key: string) {
    const row = this.#database.prepare("SELECT userId FROM gameStreamKeys WHERE hash = ?").get(this.#seal.hash(key));
    return row ? Number(row["userId"]) : null;
  }
}
