import type { DatabaseSync } from "node:sqlite";
import { unlessDamaged } from "../damaged-rows.ts";
import type { Seal } from "../sealed.ts";

interface Row {
  sealed: Uint8Array;
  kind: string;
  last4: string;
  isRefused: number;
}

/** Hosts' keys to their accounts at the payment provider. They never leave in an answer, a log line or an error. */
export class PaymentKeys {
  readonly #database: DatabaseSync;
  readonly #seal: Seal;

  constructor(database: DatabaseSync, seal: Seal) {
    this.#database = database;
    this.#seal = seal;
    database.exec(`
      CREATE TABLE IF NOT EXISTS paymentKeys (
        userId INTEGER PRIMARY KEY REFERENCES users ON DELETE CASCADE,
        sealed BLOB NOT NULL, kind TEXT NOT NULL, last4 TEXT NOT NULL,
        isRefused INTEGER NOT NULL DEFAULT 0 -- by the provider, since it was connected
      ) STRICT;
    `);
  }

  set(userId: number, key: string) {
    const [kind = ""] = /^[a-z]+_[a-z]+_/.exec(key) ?? [];
    this.#database
      .prepare("REPLACE INTO paymentKeys (userId, sealed, kind, last4) VALUES (?, ?, ?, ?)")
      .run(userId, this.#seal.close(key, userId), kind, key.slice(-4));
  }

  delete(userId: number) {
    this.#database.prepare("DELETE FROM paymentKeys WHERE userId = ?").run(userId);
  }

  /** The key for dealing with the provider in the host's name, or null if none is connected. */
  keyOf(userId: number) {
    const row = this.#rowOf(userId);
    return row ? unlessDamaged(`payment key ${String(userId)}`, () => this.#seal.open(row.sealed, userId)) : null;
  }

  /** Notes whether the provider refuses the key. Answers with whether that is new. */
  setRefused(userId: number, isRefused: boolean) {
    if (this.statusOf(userId).isRefused === isRefused) return false;
    this.#database.prepare("UPDATE paymentKeys SET isRefused = ? WHERE userId = ?").run(Number(isRefused), userId);
    return true;
  }

  /** What its host may see of the key. */
  statusOf(userId: number) {
    const row = this.#rowOf(userId);
    return {
      isConnected: !!row,
      keyKind: row?.kind ?? "",
      keyLast4: row?.last4 ?? "",
      isRefused: row?.isRefused === 1,
    };
  }

  #rowOf(userId: number) {
    return this.#database.prepare("SELECT * FROM paymentKeys WHERE userId = ?").get(userId) as unknown as
      Row | undefined;
  }
}
