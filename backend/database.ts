import { mkdirSync, statfsSync } from "node:fs";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { moveBrandPictures } from "./brand-pictures.ts";
import { copyBeforeUpdate, databaseFile } from "./copies.ts";
import { longTexts } from "./events/long-texts.ts";
import { movePictures } from "./files/kept-pictures.ts";
import { WrongSetting } from "./settings.ts";

interface Step {
  table: string;
  /** SQL, or a function for anything else. */
  change: string | ((database: DatabaseSync, dataFolder: string) => void);
}

const newColumn = (table: string, column: string): Step => ({
  table,
  change: `ALTER TABLE ${table} ADD COLUMN ${column}`,
});

/**
 * What has changed in tables that earlier versions made, such as a new column. Each step runs once in a data folder, so
 * steps are only added, at the end. The table's own `CREATE TABLE` gets the change too, as new folders start with that.
 */
const steps: Step[] = [
  newColumn("users", "emailVerified INTEGER NOT NULL DEFAULT 0"),
  newColumn("users", "mobileVerified INTEGER NOT NULL DEFAULT 0"),
  newColumn("mails", "replyTo TEXT"),
  newColumn("mails", "dueAt INTEGER"),
  newColumn("mails", "tries INTEGER NOT NULL DEFAULT 0"),
  // What is the same in the mails to many people is kept once.
  {
    table: "mails",
    change: `
      CREATE TABLE letters (
        letterId INTEGER PRIMARY KEY, hash TEXT NOT NULL UNIQUE, about TEXT, letter TEXT NOT NULL
      ) STRICT;
      INSERT INTO letters (letterId, hash, letter)
        SELECT id, 'mail ' || id, json_object('from', sender, 'subject', subject, 'html', html, 'replyTo', replyTo)
        FROM mails;
      ALTER TABLE mails ADD COLUMN letterId INTEGER NOT NULL DEFAULT 0;
      ALTER TABLE mails ADD COLUMN recipientValues TEXT;
      ALTER TABLE mails ADD COLUMN turn INTEGER NOT NULL DEFAULT 0;
      UPDATE mails SET letterId = id, turn = id;
      DROP INDEX IF EXISTS mailsDue;
      ALTER TABLE mails DROP COLUMN sender;
      ALTER TABLE mails DROP COLUMN subject;
      ALTER TABLE mails DROP COLUMN html;
      ALTER TABLE mails DROP COLUMN replyTo;
    `,
  },
  { table: "events", change: partLongTexts },
  // With a mail server an address belongs to whoever proves it by a code, not to the account that claimed it first.
  {
    table: "users",
    change: `
      CREATE TABLE newUsers (
        id INTEGER PRIMARY KEY AUTOINCREMENT, firstName TEXT NOT NULL, lastName TEXT NOT NULL,
        email TEXT NOT NULL, mobileNumber TEXT, password BLOB NOT NULL, preferences TEXT,
        emailVerified INTEGER NOT NULL DEFAULT 0, mobileVerified INTEGER NOT NULL DEFAULT 0
      ) STRICT;
      INSERT INTO newUsers SELECT
        id, firstName, lastName, email, mobileNumber, password, preferences, emailVerified, mobileVerified FROM users;
      DELETE FROM sqlite_sequence WHERE name = 'newUsers';
      UPDATE sqlite_sequence SET name = 'newUsers' WHERE name = 'users';
      DROP TABLE users;
      ALTER TABLE newUsers RENAME TO users;
    `,
  },
  {
    table: "banners",
    change: (database, dataFolder) =>
      movePictures(
        database,
        dataFolder,
        "banners",
        "SELECT eventId AS id, userId, bytes FROM banners JOIN events USING (eventId)",
      ),
  },
  {
    table: "profilePictures",
    change: (database, dataFolder) =>
      movePictures(database, dataFolder, "profilePictures", "SELECT userId AS id, userId, bytes FROM profilePictures"),
  },
  { table: "brands", change: moveBrandPictures },
  { table: "registrations", change: "ALTER TABLE registrations RENAME COLUMN network TO payer" },
  newColumn("rsvps", "payer TEXT NOT NULL DEFAULT ''"),
  newColumn("tournamentTeams", "payer TEXT NOT NULL DEFAULT ''"),
  newColumn("pollLinkVotes", "isProved INTEGER NOT NULL DEFAULT 0"),
  newColumn("occurrences", "endTime INTEGER"),
  newColumn("tournamentTeams", "signUpId TEXT"),
  {
    table: "occurrences",
    change: `
      UPDATE occurrences SET endTime = occurrence ->> 'endTime' WHERE iif(json_valid(occurrence),
        EXISTS (SELECT 1 FROM json_each(occurrence, '$.visits') WHERE value ->> 'isHost' = 0), 0)
    `,
  },
  // In running events people without an account are known by their window's secret, and no longer by their place.
  {
    table: "roomEntries",
    change: `
      CREATE TEMP TABLE places AS SELECT roomId, item ->> '$.record.id' AS place, item ->> '$.identity.secretHash' AS secret
        FROM roomEntries WHERE map = 'people' AND json_valid(item);
      CREATE INDEX temp.byPlace ON places (roomId, place);
      UPDATE OR IGNORE roomEntries SET id = secret FROM places
        WHERE map IN ('pollVotes', 'campusRuns') AND places.roomId = roomEntries.roomId AND place = id;
      UPDATE roomEntries SET item = json_set(item, '$.askedBy', secret) FROM places
        WHERE map = 'questions' AND places.roomId = roomEntries.roomId
          AND place = iif(json_valid(item), item ->> '$.askedBy', NULL);
      DROP TABLE places;
    `,
  },
  // Whoever hosts trivia becomes a co-host of the event, also in running events.
  {
    table: "roomEntries",
    change: `
      UPDATE roomEntries SET item = json_set(item, '$.record.isCoHost', json('true'))
        WHERE map = 'people' AND iif(json_valid(item), item ->> '$.record.isTriviaHost' = 1, 0)
          AND iif(json_valid(item), item ->> '$.record.isHost', 0) IS NOT 1
    `,
  },
  newColumn("eventDesigns", "designsSavedBy TEXT"),
  newColumn("paymentKeys", "isRefused INTEGER NOT NULL DEFAULT 0"),
  newColumn("users", "madeWith TEXT"),
  { table: "registrations", change: "ALTER TABLE registrations RENAME COLUMN presenterCode TO mailedCode" },
  {
    table: "sessions",
    change: `
      ALTER TABLE sessions ADD COLUMN usedAt INTEGER NOT NULL DEFAULT 0;
      UPDATE sessions SET usedAt = unixepoch() * 1000;
    `,
  },
  newColumn("rsvps", "isLinkSent INTEGER NOT NULL DEFAULT 0"),
  newColumn("mails", "goodUntil INTEGER"),
  // Whoever was accepted into a private event becomes invited to it.
  {
    table: "rsvps",
    change: `
      UPDATE events SET longTexts = json_set(longTexts, '$.approvedUserList',
          (SELECT group_concat(email) FROM rsvps WHERE rsvps.eventId = events.eventId AND answer = 'accepted'))
        WHERE json_valid(longTexts) AND eventId IN (SELECT eventId FROM rsvps WHERE answer = 'accepted');
      INSERT OR IGNORE INTO invitations SELECT email, eventId FROM rsvps WHERE answer = 'accepted';
    `,
  },
  // Changes are told to people who were counted as invited. Nobody noted who was: all on the lists.
  {
    table: "invitations",
    change: `
      CREATE TABLE countedInvitations (
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, email TEXT NOT NULL, PRIMARY KEY (eventId, email)
      ) STRICT, WITHOUT ROWID;
      INSERT INTO countedInvitations SELECT eventId, email FROM invitations;
    `,
  },
];

/** Opens the one file that holds everything. Each write is on the disk before its call returns. */
export function openDatabase(folder: string, changes = steps) {
  const file = join(folder, databaseFile);
  const database = new DatabaseSync(file);
  try {
    database.exec(
      "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = OFF; PRAGMA busy_timeout = 5000",
    );
    expectKnown(database, folder, changes.length);
    transaction(database, () => bringUpToDate(database, folder, changes));
    database.exec("PRAGMA foreign_keys = ON"); // so that replacing a table deletes nothing
    return database;
  } catch (error) {
    // SQLite calls it an I/O error, as if the disk were broken.
    const reason = statfsSync(folder).bavail ? (error as Error).message : "the disk is full";
    throw new WrongSetting(`${file} can't be used: ${reason}`, { cause: error });
  }
}

const versionOf = (database: DatabaseSync) =>
  (database.prepare("PRAGMA user_version").get() as { user_version: number }).user_version;

const tablesIn = (database: DatabaseSync) =>
  database
    .prepare("SELECT name FROM sqlite_schema")
    .all()
    .map(({ name }) => name);

/** Keeps a copy of what an update is about to change, as an earlier version would damage newer data. */
function expectKnown(database: DatabaseSync, dataFolder: string, version: number) {
  const done = versionOf(database);
  if (done > version) throw new Error("these data are of a newer Vimo. Start that one, or go back to a copy of them");
  if (done < version && tablesIn(database).length) copyBeforeUpdate(database, dataFolder);
}

function bringUpToDate(database: DatabaseSync, dataFolder: string, changes: Step[]) {
  const done = versionOf(database);
  if (done >= changes.length) return;
  const tables = tablesIn(database);
  for (const { table, change } of changes.slice(done)) {
    if (!tables.includes(table)) continue;
    if (typeof change === "string") database.exec(change);
    else change(database, dataFolder);
  }
  database.exec(`PRAGMA user_version = ${String(changes.length)}`);
}

/** Moves long texts into a column of their own, as lists of events are read without them. */
function partLongTexts(database: DatabaseSync) {
  const fields = Object.keys(longTexts);
  const long = fields.map((field) => `'${field}', record ->> '${field}'`).join(", ");
  database.exec(`
    ALTER TABLE events ADD COLUMN longTexts TEXT NOT NULL DEFAULT '{}';
    UPDATE events SET longTexts = json_object(${long}),
      record = json_remove(record, ${fields.map((field) => `'$.${field}'`).join(", ")});
    DROP INDEX IF EXISTS eventsOfUser;
  `);
}

/** The file in a data folder that says at which port its back end listens. It counts while the folder is locked. */
export const portFile = "port";

/** Keeps other processes out of a data folder until this one ends, however it does. */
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

/** Does the work and stores all of it or nothing, also with transactions inside. */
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
