import type { DatabaseSync } from "node:sqlite";
import type { Readable } from "node:stream";
import { FileFolder, ofUser } from "./file-folder.ts";
import { expectKind, kindOf } from "./file-kinds.ts";
import { megabyte } from "./take-file.ts";

export const noPicture = "Use a JPG, PNG, GIF, WebP or BMP picture";

/** The pictures of users, and those at the top of their events. */
export const pictureFolder = (dataFolder: string) =>
  new FileFolder(dataFolder, "pictures", { file: 5 * megabyte, owner: 2000 * megabyte });

/** One picture for each row of another table, deleted together with the row. */
export class KeptPictures {
  readonly #database: DatabaseSync;
  readonly #files: FileFolder;
  readonly #table: string;

  constructor(database: DatabaseSync, files: FileFolder, table: string, row: { table: string; key: string }) {
    this.#database = database;
    this.#files = files;
    this.#table = table;
    database.exec(`
      CREATE TABLE IF NOT EXISTS ${table} (
        ${row.key} INTEGER PRIMARY KEY REFERENCES ${row.table} ON DELETE CASCADE, name TEXT NOT NULL
      ) STRICT;
    `);
  }

  /** Resolves with the name of its file, which changes with the picture. */
  async set(rowId: number, userId: number, picture: Readable) {
    const name = await this.#files.keep(ofUser(userId), "", picture, {
      expectKind: expectKind(/^image\//, noPicture),
    });
    const former = this.nameOf(rowId);
    try {
      this.#database.prepare(`REPLACE INTO ${this.#table} VALUES (?, ?)`).run(rowId, name);
    } catch (error) {
      this.#files.delete(name); // the row was deleted meanwhile
      throw error;
    }
    if (former) this.#files.delete(former);
    return name;
  }

  delete(rowId: number) {
    const name = this.nameOf(rowId);
    this.#database.prepare(`DELETE FROM ${this.#table} WHERE rowid = ?`).run(rowId);
    if (name) this.#files.delete(name);
  }

  nameOf(rowId: number) {
    const row = this.#database.prepare(`SELECT name FROM ${this.#table} WHERE rowid = ?`).get(rowId);
    return (row?.["name"] ?? null) as string | null;
  }

  pathOf(rowId: number) {
    const name = this.nameOf(rowId);
    return name && this.#files.pathOf(name);
  }

  /** Deletes all pictures of a user. */
  forget(userId: number) {
    this.#files.forget(ofUser(userId));
  }
}

/** Moves the pictures of earlier versions out of the database. `rows` has `id`, `userId` and `bytes` of each. */
export function movePictures(database: DatabaseSync, dataFolder: string, table: string, rows: string) {
  const files = pictureFolder(dataFolder);
  const moved = Array.from(database.prepare(rows).iterate(), (row) => {
    const { id, userId, bytes } = row as { id: number; userId: number; bytes: Uint8Array };
    return { id, name: files.keepBytes(ofUser(userId), `.${kindOf(bytes)?.extension ?? ""}`, bytes) };
  });
  database.exec(`ALTER TABLE ${table} DROP COLUMN bytes; ALTER TABLE ${table} DROP COLUMN type`);
  for (const { id, name } of moved) database.prepare(`UPDATE ${table} SET name = ? WHERE rowid = ?`).run(name, id);
}
