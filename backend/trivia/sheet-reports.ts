/*
 * Keeps the reports of checked sheets in an SQLite table, each with its log and its judged rows as
 * JSON. A report belongs to an account and an event, and the table's references delete it with
 * either of them. `logsOf` lists an account's reports without their rows, and `rowsOf` then gets
 * the rows of one by its `uploadId`.
 */
import type { DatabaseSync } from "node:sqlite";
import type { JudgedRow, KeptImportLog, QuestionImportLog } from "../../protocol/question-sheet.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import type { StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";

/** How many reports are kept for one account. */
const mostReports = 10;

/** Reports on the spreadsheets that hosts have had checked. */
export class SheetReports {
  readonly #database: DatabaseSync;

  /**
   * Can run on each start, as it creates only what isn't there. AUTOINCREMENT doesn't give a
   * deleted number out again, so a higher `uploadId` is a later report; the trimming in `keep` and
   * the order of `logsOf` rest on this.
   */
  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS questionSheets (
        uploadId INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        uploadedAt INTEGER NOT NULL, log TEXT NOT NULL, questions TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS questionSheetsOfUser ON questionSheets (userId, uploadId);
      CREATE INDEX IF NOT EXISTS questionSheetsOfEvent ON questionSheets (eventId);
    `);
  }

  keep(userId: number, { eventId }: StoredEvent, log: QuestionImportLog, rows: readonly JudgedRow[]) {
    this.#database
      .prepare("INSERT INTO questionSheets (userId, eventId, uploadedAt, log, questions) VALUES (?, ?, ?, ?, ?)")
      .run(userId, eventId, Date.now(), JSON.stringify(log), JSON.stringify(rows));
    // Runs after the insert, so the new report counts among the ten: the eleventh pushes out the
    // first. It deletes all that are older, whichever event they belong to.
    this.#database
      .prepare(
        `DELETE FROM questionSheets WHERE userId = ?1 AND uploadId NOT IN
          (SELECT uploadId FROM questionSheets WHERE userId = ?1 ORDER BY uploadId DESC LIMIT ?2)`,
      )
      .run(userId, mostReports);
  }

  /** The reports of an account. `numberOf` gives an event's number. */
  logsOf(userId: number, numberOf: (eventId: number) => string): KeptImportLog[] {
    const rows = this.#database
      .prepare("SELECT uploadId, eventId, uploadedAt, log FROM questionSheets WHERE userId = ? ORDER BY uploadId DESC")
      .all(userId) as { uploadId: number; eventId: number; uploadedAt: number; log: string }[];
    // The columns are spread in after the log, so they win over fields of the same name in it. A
    // log for which `unlessDamaged` gives nothing is left out, and the other reports are still
    // listed.
    return rows.flatMap(
      ({ uploadId, eventId, uploadedAt, log }) =>
        unlessDamaged(`sheet ${String(uploadId)}`, () => ({
          ...(JSON.parse(log) as QuestionImportLog),
          uploadId,
          uploadedAt,
          eventId: numberOf(eventId),
        })) ?? [],
    );
  }

  /**
   * Account, event and upload must all match, so the number of another account's report finds
   * nothing.
   */
  rowsOf(userId: number, { eventId }: StoredEvent, uploadId: number) {
    const row = this.#database
      .prepare("SELECT questions FROM questionSheets WHERE userId = ? AND eventId = ? AND uploadId = ?")
      .get(userId, eventId, uploadId);
    const read = () => JSON.parse(row?.["questions"] as string) as JudgedRow[];
    const questions = row && unlessDamaged(`questions of sheet ${String(uploadId)}`, read);
    // A report that isn't there and one that can't be read get the same answer.
    if (!questions) throw new Refusal("This file's report no longer exists", 404);
    return questions;
  }
}
