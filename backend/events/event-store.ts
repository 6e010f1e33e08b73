import type { DatabaseSync, StatementSync } from "node:sqlite";
import { addressesOnStage } from "../../protocol/event-kinds.ts";
import { addressesOf, type EventRecord, type RecordingVisibility } from "../../protocol/event-record.ts";
import { isFoundIn } from "../../protocol/found-in.ts";
import { someRows } from "../brakes/some-rows.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import { transaction } from "../database.ts";
import { Listeners } from "../listeners.ts";
import { demoEvent } from "./demo-event.ts";
import { isLong } from "./long-texts.ts";

/** An event as it is stored: with an id, a number, an owner and its times. */
export type StoredEvent = EventRecord & {
  eventId: number;
  eventNumber: string;
  userId: number;
  startTime: number;
  endTime: number;
};

interface Row {
  eventId: number;
  eventNumber: string;
  userId: number;
  startTime: number;
  endTime: number;
  record: string;
  /** As JSON; absent in lists. */
  longTexts?: string;
  recordingStatus: RecordingVisibility | null;
  hostName: string;
  hostEmail: string;
}

interface Page {
  /** How many events stand before the page. */
  first: number;
  most: number;
}

/** Somebody whom events may invite: by their address, or as they have registered themselves. */
export interface Invited {
  email: string;
  userId: number;
  registeredFor?: readonly number[];
}

const invites = "eventId IN (SELECT eventId FROM invitations WHERE email = ? UNION SELECT value FROM json_each(?))";

/** Events and who is invited to them. A number belongs to one event: the table itself refuses a second one. */
export class EventStore {
  readonly #database: DatabaseSync;
  readonly #isProved: string;
  /** Called for a deleted event, so that what lies beside the database is deleted, too. */
  readonly deleted = new Listeners<[eventId: number]>();
  /** Prepared statements by their condition: a hall that comes back asks for its event thousands of times at once. */
  readonly #findOne = new Map<string, StatementSync>();
  /** Called when an event was changed, once everything else that belongs to the change is stored. */
  readonly changed = new Listeners<[eventNumber: string]>();

  /** `mustProve`: with a mail server, events of hosts who haven't proved their address stand in nobody else's lists. */
  constructor(database: DatabaseSync, mustProve = false) {
    this.#database = database;
    this.#isProved = mustProve ? "EXISTS (SELECT 1 FROM users WHERE id = userId AND emailVerified = 1)" : "1";
    database.exec(`
      CREATE TABLE IF NOT EXISTS events (
        eventId INTEGER PRIMARY KEY AUTOINCREMENT, eventNumber TEXT NOT NULL UNIQUE COLLATE NOCASE,
        userId INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
        startTime INTEGER NOT NULL, endTime INTEGER NOT NULL, record TEXT NOT NULL,
        recordingStatus TEXT, -- who may watch a past watch party: "private", "public" or nobody
        longTexts TEXT NOT NULL DEFAULT '{}' -- what lists of events leave out of the record
      ) STRICT;
      CREATE INDEX IF NOT EXISTS eventsOfUserByStart ON events (userId, startTime, eventId, endTime);
      DROP INDEX IF EXISTS eventsForEveryone; -- of earlier versions, as the next one
      DROP INDEX IF EXISTS eventsWithRecording;
      CREATE INDEX IF NOT EXISTS eventsLiveForAll
        ON events (${field("linkType")}, endTime, userId, startTime, eventId) WHERE ${isLiveForAll};
      CREATE INDEX IF NOT EXISTS eventsRecordedForAll
        ON events (endTime, ${field("linkType")}, ${field("eventName")}, userId, startTime, eventId) WHERE ${isRecordedForAll};
      CREATE TABLE IF NOT EXISTS invitations (
        email TEXT NOT NULL, eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, PRIMARY KEY (email, eventId)
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS invitationsOfEvent ON invitations (eventId);
      CREATE TABLE IF NOT EXISTS formerNumbers (
        eventNumber TEXT PRIMARY KEY COLLATE NOCASE, userId INTEGER NOT NULL, since INTEGER NOT NULL -- in seconds
      ) STRICT, WITHOUT ROWID;
      CREATE TRIGGER IF NOT EXISTS eventDeleted AFTER DELETE ON events BEGIN ${noteNumber} END;
      CREATE TRIGGER IF NOT EXISTS eventRenumbered AFTER UPDATE OF eventNumber ON events
        WHEN OLD.eventNumber <> NEW.eventNumber COLLATE NOCASE BEGIN ${noteNumber} END;
      DELETE FROM formerNumbers WHERE ${isForgotten};
    `);
    // SQLite itself only knows capital letters of English.
    database.function("hasName", { deterministic: true }, (name, wanted) =>
      Number(isFoundIn(name as string | null, String(wanted))),
    );
  }

  /** Stores a new event; null when its number is taken. */
  create(event: Omit<StoredEvent, "eventId">): StoredEvent | null {
    return this.#unlessTaken(event, () => {
      const { lastInsertRowid } = this.#database
        .prepare(
          "INSERT INTO events (eventNumber, userId, startTime, endTime, record, longTexts) VALUES (?, ?, ?, ?, ?, ?)",
        )
        .run(event.eventNumber, event.userId, event.startTime, event.endTime, ...partsOf(event));
      const eventId = Number(lastInsertRowid);
      this.#invite({ ...event, eventId });
      return this.eventById(eventId);
    });
  }

  /** Stores a changed event; null when its number is taken. */
  update(event: StoredEvent): StoredEvent | null {
    return this.#unlessTaken(event, () => {
      this.#database
        .prepare(
          "UPDATE events SET eventNumber = ?, startTime = ?, endTime = ?, record = ?, longTexts = ? WHERE eventId = ?",
        )
        .run(event.eventNumber, event.startTime, event.endTime, ...partsOf(event), event.eventId);
      this.#database.prepare("DELETE FROM invitations WHERE eventId = ?").run(event.eventId);
      this.#invite(event);
      queueMicrotask(() => this.changed.call(event.eventNumber));
      return this.eventById(event.eventId);
    });
  }

  delete(eventId: number) {
    this.#database.prepare("DELETE FROM events WHERE eventId = ?").run(eventId);
    this.deleted.call(eventId);
  }

  eventById(eventId: number): StoredEvent | null {
    return this.#one("eventId = ?", eventId);
  }

  eventByNumber(eventNumber: string): StoredEvent | null {
    return eventNumber === demoEvent.eventNumber ? demoEvent : this.#one("eventNumber = ?", eventNumber);
  }

  /** Whether another event has this number, or a stranger's had it lately: old links must not lead into this one. */
  isTaken(eventNumber: string, userId: number) {
    return this.eventByNumber(eventNumber) !== null || this.#wasAnothers({ eventNumber, userId });
  }

  #wasAnothers({ eventNumber, userId }: Pick<StoredEvent, "eventNumber" | "userId">) {
    return !!this.#database
      .prepare(`SELECT 1 FROM formerNumbers WHERE eventNumber = ? AND userId <> ? AND NOT ${isForgotten}`)
      .get(eventNumber, userId);
  }

  /** The host's id, or undefined if the event is gone. */
  hostOf(eventId: number) {
    const row = this.#database.prepare("SELECT userId FROM events WHERE eventId = ?").get(eventId);
    return row && Number(row["userId"]);
  }

  keysOf(userId: number) {
    const rows = this.#database.prepare("SELECT eventId, eventNumber FROM events WHERE userId = ?").all(userId);
    return rows as unknown as Pick<StoredEvent, "eventId" | "eventNumber">[];
  }

  /**
   * A user's own events that end at `from` or later and start at `until` or earlier, by their start. Hosts see a
   * tournament as one event: its teams stand only among the past ones, where each has its log.
   */
  eventsOf(userId: number, { from = 0, until = forEver, ...page }: Page & { from?: number; until?: number }) {
    return this.#list(
      `userId = ? AND endTime >= ? AND startTime <= ? AND ${isNoTeam} ORDER BY startTime, eventId`,
      [userId, from, until],
      page,
    );
  }

  /** A user's events that are over, the latest first. */
  pastEventsOf(userId: number, page: Page) {
    const now = Date.now();
    return this.#list("userId = ? AND endTime < ? ORDER BY startTime DESC, eventId DESC", [userId, now], page);
  }

  /** A user's events with this in their name, by their start. If there are very many, only the latest. */
  eventsNamed(userId: number, name: string) {
    const condition = `userId = ? AND ${named(name)} AND ${isNoTeam} ORDER BY startTime DESC, eventId DESC`;
    return this.#list(condition, [userId, searched(name)], { first: 0, most: 200 }).reverse();
  }

  /** Events of others that somebody may come to, the next ones of each host, with times as in `eventsOf`. */
  eventsInviting({ email, userId, registeredFor = [] }: Invited, { from = 0, until = forEver, name = "" } = {}) {
    return this.#fewOfEachHost(
      `${invites}
       AND userId <> ? AND endTime >= ? AND startTime <= ? AND ${named(name)}`,
      "startTime",
      [email, JSON.stringify(registeredFor), userId, from, until, searched(name)],
    );
  }

  /** Past watch parties whose recording their hosts show to everyone, the latest first. */
  eventsWithPublicRecording({ name = "", linkType = "" } = {}) {
    return this.#fewOfEachHost(
      `${isRecordedForAll} AND endTime < ? AND ${named(name)} AND ? IN (${field("linkType")}, '')`,
      "startTime DESC",
      [Date.now(), searched(name), linkType],
    ).reverse();
  }

  /** Studio streams, running or planned, that their hosts show to everyone. */
  liveForEveryone(linkType: string) {
    return this.#fewOfEachHost(`${isLiveForAll} AND ${field("linkType")} = ? AND endTime >= ?`, "startTime", [
      linkType,
      Date.now(),
    ]);
  }

  /** When events begin, chosen as by `eventsOf` and `eventsInviting`. */
  startsOf(userId: number, from: number, until: number) {
    return this.#starts(`userId = ? AND ${isNoTeam}`, [userId], from, until);
  }
  startsInviting({ email, userId, registeredFor = [] }: Invited, from: number, until: number) {
    const values = [email, JSON.stringify(registeredFor), userId];
    return this.#starts(`${this.#isProved} AND ${invites} AND userId <> ?`, values, from, until);
  }

  showRecording(eventId: number, status: RecordingVisibility | null) {
    this.#database.prepare("UPDATE events SET recordingStatus = ? WHERE eventId = ?").run(status, eventId);
  }

  isInvited(email: string, eventId: number) {
    return !!this.#database
      .prepare("SELECT 1 FROM invitations WHERE email = ? AND eventId = ?")
      .get(email.toLowerCase(), eventId);
  }

  #invite(event: StoredEvent) {
    const add = this.#database.prepare("INSERT INTO invitations (email, eventId) VALUES (?, ?)");
    for (const address of invitedTo(event)) add.run(address, event.eventId);
  }

  #unlessTaken(event: Pick<StoredEvent, "eventNumber" | "userId">, write: () => StoredEvent | null) {
    if (this.#wasAnothers(event)) return null;
    try {
      return transaction(this.#database, write);
    } catch (error) {
      if (error instanceof Error && error.message.includes("UNIQUE constraint failed: events.eventNumber")) return null;
      throw error;
    }
  }

  #one(condition: string, value: number | string) {
    const find =
      this.#findOne.get(condition) ?? this.#database.prepare(`SELECT *, ${host} FROM events WHERE ${condition}`);
    this.#findOne.set(condition, find);
    const row = find.get(value);
    return row ? eventOf(row as unknown as Row) : null;
  }

  #list(conditionAndOrder: string, values: (number | string)[], { first, most }: Page) {
    // Conditions stand in the query, so that a record that can't be read takes no place on a page.
    const rows = this.#database
      .prepare(`SELECT ${listed} FROM events WHERE json_valid(record) AND ${conditionAndOrder} LIMIT ? OFFSET ?`)
      .all(...values, most, first);
    return (rows as unknown as Row[]).flatMap((row) => eventOf(row) ?? []); // all rows: the next page begins after them
  }

  /**
   * Events by their start, with the next one of each host before anybody's second: nobody can fill a list that others
   * stand in, too. Reads only the records that it lists.
   */
  #fewOfEachHost(condition: string, order: string, values: (number | string)[]) {
    const rows = this.#database
      .prepare(
        `SELECT ${listed} FROM (
           SELECT eventId AS id, row_number() OVER (PARTITION BY userId ORDER BY ${order}, eventId) AS place
           FROM events WHERE ${this.#isProved} AND ${condition} ORDER BY place, ${order} LIMIT 500
         ) JOIN events ON eventId = id WHERE place <= 100 ORDER BY place, ${order}, eventId`,
      )
      .iterate(...values);
    return eventsOf(rows).sort((one, other) => one.startTime - other.startTime);
  }

  #starts(condition: string, values: (number | string)[], from: number, until: number) {
    const rows = this.#database
      .prepare(
        `SELECT DISTINCT max(startTime, ?) AS start FROM events
         WHERE ${condition} AND endTime >= ? AND startTime <= ? LIMIT 2000`,
      )
      .all(from, ...values, from, until);
    return rows.map(({ start }) => Number(start));
  }
}

/** A number stays its host's for a while, as links stand in calendars. Later a colleague may need it. */
const isForgotten = "since < unixepoch() - 30 * 86400";
const noteNumber = "INSERT OR REPLACE INTO formerNumbers VALUES (OLD.eventNumber, OLD.userId, unixepoch());";
const forEver = Number.MAX_SAFE_INTEGER;
/** The host's name as it is today. */
const host = `(SELECT trim(firstName || ' ' || lastName) FROM users WHERE id = userId) AS hostName,
  (SELECT email FROM users WHERE id = userId) AS hostEmail`;
const listed = `eventId, eventNumber, userId, startTime, endTime, recordingStatus, record, ${host}`;
/** SQLite would fail a whole list for one record that can't be read. */
const field = (name: keyof EventRecord) => `iif(json_valid(record), record ->> '${name}', NULL)`;
const isParty = `${field("isWatchPartyMode")} = 1`;
const isLiveForAll = `${isParty} AND ${field("isMakeitLive")} = 1 AND coalesce(${field("isMakeitPrivate")}, 0) = 0`;
const isRecordedForAll = `recordingStatus = 'public' AND ${isParty} AND ${field("vodLink")} <> ''`;
const isNoTeam = `${field("tournamentNumber")} IS NULL`;
const searched = (name: string) => name.trim().toLowerCase();
/** A condition on the name. Without one, no record has to be read. */
const named = (name: string) => (searched(name) ? `hasName(${field("eventName")}, ?)` : "? = ''");

/** The record without its long texts, and these, as they are stored. */
function partsOf(event: Partial<EventRecord>) {
  const { short = [], long = [] } = Object.groupBy(Object.entries(event), ([field]) =>
    isLong(field) ? "long" : "short",
  );
  return [JSON.stringify(Object.fromEntries(short)), JSON.stringify(Object.fromEntries(long))] as const;
}

/** The addresses that an event invites, by its lists or because they asked to come and were accepted. */
export const invitedTo = (event: Partial<EventRecord>) =>
  new Set([...listedIn(event), ...addressesOf(event.approvedUserList)]);

/** Every address in an event's lists, once. Lists that only another kind of event uses don't count. */
export const listedIn = (event: Partial<EventRecord>) =>
  new Set([
    ...[event.inviteEmaillist, event.toInviteEmaillist, event.ccInviteEmaillist, event.bccInviteEmaillist].flatMap(
      addressesOf,
    ),
    ...addressesOnStage(event),
  ]);

const eventOf = ({ record, longTexts, ...columns }: Row) =>
  unlessDamaged(`event ${String(columns.eventId)}`, (): StoredEvent => ({
    ...(JSON.parse(record) as EventRecord),
    ...(longTexts && (JSON.parse(longTexts) as Partial<EventRecord>)),
    ...columns,
    isWatchPartyPublic: columns.recordingStatus ? 1 : 0,
  }));

/** As many events as can be read and sent in no time. */
const eventsOf = (rows: Iterable<unknown>) => someRows(rows as Iterable<Row>, ({ record }) => record, eventOf).items;
