import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";

/** One file holds everything. What was answered is on the disk: each write is synced before its call returns. */
export function openDatabase(folder: string) {
  const database = new DatabaseSync(join(folder, "vimo.sqlite"));
  database.exec(
    "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 5000",
  );
  return database;
}

export class FolderTaken extends Error {}

/** Keeps other processes out of a data folder. It is free again when this one ends, however it does. */
export function lockFolder(folder: string) {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const lock = new DatabaseSync(join(folder, "lock"));
  try {
    lock.exec("BEGIN EXCLUSIVE");
    return lock;
  } catch (error) {
    lock.close();
    const isTaken = error instanceof Error && error.message.includes("locked");
    throw isTaken ? new FolderTaken(`Another Vimo uses ${folder}. Choose another folder with VIMO_DATA`) : error;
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
    database.exec("ROLLBACK");
    throw error;
  }
}
