/*
 * Turns an uploaded file into a picture with a type and a name taken from its content, keeps one
 * such picture for each owner in a table, and answers requests with it. A file passes pictureOf
 * first; set and answerPicture rely on the type found there.
 */
import { createHash } from "node:crypto";
import type { DatabaseSync } from "node:sqlite";
import type { Context } from "hono";
import { kindOf } from "./files/file-kinds.ts";
import { contentHeaders } from "./files/send-file.ts";
import { Refusal } from "./refusal.ts";

export interface Picture {
  /** Changes with the content, so that an address may be kept for ever. */
  name: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
}

export function pictureOf(file: Uint8Array): Picture {
  const bytes = new Uint8Array(file);
  const kind = kindOf(bytes);
  // The bytes alone decide, not a file name or a type that came along. An unknown kind is refused
  // like one that is no image.
  if (!kind?.type.startsWith("image/")) throw new Refusal("Use a JPG, PNG, GIF, WebP or BMP picture");
  // Sixteen hex digits are the first 64 bits of the hash; the same bytes always give the same
  // name.
  const name = `${createHash("sha256").update(bytes).digest("hex").slice(0, 16)}.${kind.extension}`;
  return { name, type: kind.type, bytes };
}

export function answerPicture(context: Context, { type, bytes }: Picture, caching = "no-cache") {
  return context.body(bytes, 200, { ...contentHeaders(type), "Cache-Control": caching });
}

/** One picture for each row of another table; it goes when that row goes. */
export class KeptPictures {
  readonly #database: DatabaseSync;
  readonly #table: string;

  /**
   * Names of tables and columns can't be bound as parameters, so they go into the SQL as they are
   * and must be fixed in code.
   */
  constructor(database: DatabaseSync, table: string, owner: { table: string; key: string }) {
    this.#database = database;
    this.#table = table;
    database.exec(`
      CREATE TABLE IF NOT EXISTS ${table} (
        ${owner.key} INTEGER PRIMARY KEY REFERENCES ${owner.table} ON DELETE CASCADE,
        name TEXT NOT NULL, type TEXT NOT NULL, bytes BLOB NOT NULL
      ) STRICT;
    `);
  }

  set(ownerId: number, { name, type, bytes }: Picture) {
    this.#database.prepare(`REPLACE INTO ${this.#table} VALUES (?, ?, ?, ?)`).run(ownerId, name, type, bytes);
  }

  delete(ownerId: number) {
    // An INTEGER PRIMARY KEY is SQLite's rowid under another name, so these statements needn't
    // know the column of the owner.
    this.#database.prepare(`DELETE FROM ${this.#table} WHERE rowid = ?`).run(ownerId);
  }

  nameOf(ownerId: number) {
    const row = this.#database.prepare(`SELECT name FROM ${this.#table} WHERE rowid = ?`).get(ownerId);
    return row ? (row as unknown as Picture).name : null;
  }

  pictureOf(ownerId: number) {
    const row = this.#database.prepare(`SELECT name, type, bytes FROM ${this.#table} WHERE rowid = ?`).get(ownerId);
    return row ? (row as unknown as Picture) : null;
  }
}
