import type { DatabaseSync } from "node:sqlite";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { News } from "../../protocol/room/news.ts";
import { transaction } from "../database.ts";
import { type Occurrence, visitsByPerson, wasInside } from "./occurrence.ts";

/** Milliseconds before its end in which an event's end is moved, so that nobody reads that a running event is over. */
const nearEnd = 2 * 60_000;

/**
 * Running events and who took part in past ones. Rooms forward sound in this process and mustn't wait for the disk, so
 * the writes of `database` survive a crash of the process, but not a power cut.
 */
export class RoomStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      PRAGMA synchronous = NORMAL;
      CREATE TABLE IF NOT EXISTS rooms (roomId TEXT PRIMARY KEY, state TEXT NOT NULL) STRICT;
      CREATE TABLE IF NOT EXISTS roomItems (
        number INTEGER PRIMARY KEY, roomId TEXT NOT NULL, list TEXT NOT NULL, item TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS itemsOfRoom ON roomItems (roomId, list, number);
      CREATE TABLE IF NOT EXISTS roomEntries (
        number INTEGER PRIMARY KEY, roomId TEXT NOT NULL, map TEXT NOT NULL, id TEXT NOT NULL, item TEXT NOT NULL,
        UNIQUE (roomId, map, id)
      ) STRICT;
      CREATE TABLE IF NOT EXISTS occurrences (
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, startTime INTEGER NOT NULL,
        occurrence TEXT NOT NULL, endTime INTEGER, PRIMARY KEY (eventId, startTime)
      ) STRICT;
      CREATE TABLE IF NOT EXISTS tournamentEnds (
        eventId INTEGER PRIMARY KEY REFERENCES events ON DELETE CASCADE, endTime INTEGER NOT NULL
      ) STRICT;
    `);
  }

  /** Stores what a running event needs to go on after a restart. Of long lists, only the news. */
  keepRoom(roomId: string, state: object, lists: Record<string, News<{ id: string }> | null> = {}) {
    transaction(this.#database, () => {
      this.#database.prepare("REPLACE INTO rooms (roomId, state) VALUES (?, ?)").run(roomId, JSON.stringify(state));
      for (const [name, news] of Object.entries(lists)) {
        if (!news) continue;
        const gone = news.gone.map((id) => [id, undefined] as const);
        this.keepEntries(roomId, name, [...gone, ...news.set.map((item) => [item.id, JSON.stringify(item)] as const)]);
      }
    });
  }

  /** Deletes a room with its lists and maps. */
  forgetRoom(roomId: string) {
    for (const table of ["rooms", "roomItems", "roomEntries"])
      this.#database.prepare(`DELETE FROM ${table} WHERE roomId = ?`).run(roomId);
  }

  keptRooms() {
    // Deletes what is left of a room that stopped before its state was first stored.
    for (const table of ["roomItems", "roomEntries"])
      this.#database.exec(`DELETE FROM ${table} WHERE roomId NOT IN (SELECT roomId FROM rooms)`);
    const rows = this.#database.prepare("SELECT roomId, state FROM rooms").all() as { roomId: string; state: string }[];
    return rows.map(({ roomId, state }) => ({ roomId, state: readable(state) }));
  }

  /** Adds an item to one of a running event's lists and returns its number. */
  keepItem(roomId: string, list: string, item: object) {
    const { lastInsertRowid } = this.#database
      .prepare("INSERT INTO roomItems (roomId, list, item) VALUES (?, ?, ?)")
      .run(roomId, list, JSON.stringify(item));
    return Number(lastInsertRowid);
  }

  forgetItem(number: number) {
    this.#database.prepare("DELETE FROM roomItems WHERE number = ?").run(number);
  }

  /** The items, oldest first. */
  keptItems(roomId: string, list: string) {
    const rows = this.#database
      .prepare("SELECT number, item FROM roomItems WHERE roomId = ? AND list = ? ORDER BY number")
      .all(roomId, list) as { number: number; item: string }[];
    return rows.map(({ number, item }) => ({ number, item: readable(item) }));
  }

  /** The names of a running event's lists. */
  keptLists(roomId: string) {
    const rows = this.#database.prepare("SELECT DISTINCT list FROM roomItems WHERE roomId = ?").all(roomId);
    return (rows as { list: string }[]).map(({ list }) => list);
  }

  /** Stores entries of one of a running event's maps, as JSON. An entry without any is deleted. */
  keepEntries(roomId: string, map: string, entries: (readonly [id: string, item: string | undefined])[]) {
    const forget = this.#database.prepare("DELETE FROM roomEntries WHERE roomId = ? AND map = ? AND id = ?");
    const keep = this.#database.prepare(`
      INSERT INTO roomEntries (roomId, map, id, item) VALUES (?, ?, ?, ?)
      ON CONFLICT (roomId, map, id) DO UPDATE SET item = excluded.item`);
    transaction(this.#database, () => {
      for (const [id, item] of entries)
        if (item === undefined) forget.run(roomId, map, id);
        else keep.run(roomId, map, id, item);
    });
  }

  forgetEntries(roomId: string, map: string) {
    this.#database.prepare("DELETE FROM roomEntries WHERE roomId = ? AND map = ?").run(roomId, map);
  }

  keptEntries(roomId: string, map: string) {
    const rows = this.#database
      .prepare("SELECT id, item FROM roomEntries WHERE roomId = ? AND map = ? ORDER BY number")
      .all(roomId, map) as { id: string; item: string }[];
    return rows.map(({ id, item }) => [id, readable(item)] as const);
  }

  /** Stores one taking place of an event, for its participation logs. It replaces one with the same start. */
  keepOccurrence(eventId: number, occurrence: Occurrence) {
    const hadGuests = occurrence.visits.some((visit) => !visit.isHost && wasInside(visit));
    this.#database
      .prepare("REPLACE INTO occurrences (eventId, startTime, endTime, occurrence) VALUES (?, ?, ?, ?)")
      .run(eventId, occurrence.startTime, hadGuests ? occurrence.endTime : null, JSON.stringify(occurrence));
  }

  /** Whether the event took place, with guests, and was ended at this instant or later. */
  hasEndedSince(eventId: number, instant: number) {
    const found = this.#database.prepare("SELECT 1 FROM occurrences WHERE eventId = ? AND endTime >= ?");
    return found.get(eventId, instant) !== undefined;
  }

  /** Moves the end of events that go on, if it is near or has passed. The planned end is kept beside it. */
  moveEnds(events: Pick<EventRecord, "eventId" | "endTime">[]) {
    const ends = events.map(({ eventId, endTime }) => [eventId, endTime]);
    this.#database
      .prepare(
        `UPDATE events SET endTime = later.endTime,
           record = json_set(record, '$.plannedEnd', coalesce(record ->> '$.plannedEnd', events.endTime))
         FROM (SELECT value ->> 0 AS id, value ->> 1 AS endTime FROM json_each(?)) AS later
         WHERE eventId = id AND events.endTime < min(?, later.endTime) AND json_valid(record)`,
      )
      .run(JSON.stringify(ends), Date.now() + nearEnd);
  }

  /** Gives events back their planned end, if it was moved. */
  endAsPlanned(events: Pick<EventRecord, "eventId">[]) {
    const plannedEnd = "iif(json_valid(record), record ->> '$.plannedEnd', NULL)";
    this.#database
      .prepare(
        `UPDATE events SET endTime = ${plannedEnd}
         WHERE eventId IN (SELECT value FROM json_each(?)) AND ${plannedEnd} IS NOT NULL`,
      )
      .run(JSON.stringify(events.map(({ eventId }) => eventId)));
  }

  /** Notes when the host ended a tournament; null once they begin it anew. */
  keepTournamentEnd(eventId: number, endTime: number | null) {
    if (endTime === null) this.#database.prepare("DELETE FROM tournamentEnds WHERE eventId = ?").run(eventId);
    else this.#database.prepare("REPLACE INTO tournamentEnds (eventId, endTime) VALUES (?, ?)").run(eventId, endTime);
  }

  tournamentEnds() {
    const rows = this.#database.prepare("SELECT eventId, endTime FROM tournamentEnds").all();
    return new Map(rows.map(({ eventId, endTime }) => [Number(eventId), Number(endTime)]));
  }

  /** When the event took place in this time, the latest first, and who was inside, each person once. */
  occurrencesOf(eventId: number, from = 0, until = Number.MAX_SAFE_INTEGER) {
    const rows = this.#database
      .prepare(
        "SELECT occurrence FROM occurrences WHERE eventId = ? AND startTime BETWEEN ? AND ? ORDER BY startTime DESC",
      )
      .all(eventId, from, until) as { occurrence: string }[];
    return rows.flatMap(({ occurrence }) => {
      const held = readable(occurrence) as Occurrence | undefined;
      return held ? { ...held, visits: visitsByPerson(held.visits.filter(wasInside)) } : [];
    });
  }
}

/** Reads JSON. A damaged row gives what no schema takes, so only that row is lost. */
function readable(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}
