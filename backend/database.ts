import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { WrongSetting } from "./settings.ts";

interface Step {
  table: string;
  change: string;
}

/**
 * What has changed in tables that earlier versions made, such as `ALTER TABLE users ADD COLUMN …`. Each step runs once
 * in a data folder, so steps are only ever added, at the end. The table's own `CREATE TABLE` gets the change too: new
 * folders start with that.
 */
const steps: Step[] = [
  { table: "users", change: "ALTER TABLE users ADD COLUMN emailVerified INTEGER NOT NULL DEFAULT 0" },
  { table: "users", change: "ALTER TABLE users ADD COLUMN mobileVerified INTEGER NOT NULL DEFAULT 0" },
  { table: "mails", change: "ALTER TABLE mails ADD COLUMN replyTo TEXT" },
  { table: "mails", change: "ALTER TABLE mails ADD COLUMN dueAt INTEGER" },
  { table: "mails", change: "ALTER TABLE mails ADD COLUMN tries INTEGER NOT NULL DEFAULT 0" },
];

/** One file holds everything. What was answered is on the disk: each write is synced before its call returns. */
export function openDatabase(folder: string, changes = steps) {
  const file = join(folder, "vimo.sqlite");
  const database = new DatabaseSync(file);
  try {
    database.exec(
      "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 5000",
    );
    transaction(database, () => bringUpToDate(database, changes));
    return database;
  } catch (error) {
    throw new WrongSetting(`${file} can't be used: ${(error as Error).message}`, { cause: error });
  }
}

function bringUpToDate(database: DatabaseSync, changes: Step[]) {
  const { user_version: done } = database.prepare("PRAGMA user_version").get() as { user_version: number };
  if (done >= changes.length) return;
  const tables = database
    .prepare("SELECT name FROM sqlite_schema")
    .all()
    .map(({ name }) => name);
  for (const { table, change } of changes.slice(done)) if (tables.includes(table)) database.exec(change);
  database.exec(`PRAGMA user_version = ${String(changes.length)}`);
}

/** Keeps other processes out of a data folder. It is free again when this one ends, however it does. */
export function lockFolder(folder: string) {
  let lock: DatabaseSync | undefined;
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    lock = new DatabaseSync(join(folder, "lock"));
    lock.exec("BEGIN EXCLUSIVE");
    return lock;
  } catch (error) {
    lock?.close();
    const { message } = error as Error;
    const reason = message.includes("locked") ? `Another Vimo uses ${folder}` : `${folder} can't be used: ${message}`;
    throw new WrongSetting(`${reason}. Choose another folder with VIMO_DATA`);
  }
}

/** All or nothing, also with transactions inside. */
export function transaction<T>(database: DatabaseSync, work: () => T): T {
  if (database.isTransaction) return work();
  database.exec("BEGIN IMMEDIATE");
  try {
    const result = work();
    database.exec("COMMIT");
    return result;
  } catch (error) {
    if (database.isTransaction) database.exec("ROLLBACK"); // a full disk has ended it already
    throw error;
  }
}
