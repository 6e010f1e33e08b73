import type { DatabaseSync } from "node:sqlite";
import type { Occurrence } from "./occurrence.ts";

/**
 * Running events and who took part in past ones. Rooms forward sound in this process and must not wait for the disk:
 * `database` is a connection of its own whose writes survive a crash of the process, not a power cut.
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
      CREATE TABLE IF NOT EXISTS occurrences (
        eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, startTime INTEGER NOT NULL,
        occurrence TEXT NOT NULL, PRIMARY KEY (eventId, startTime)
      ) STRICT;
    `);
  }

  /** What a running event needs to go on after a restart. */
  keepRoom(roomId: string, state: object) {
    this.#database.prepare("REPLACE INTO rooms (roomId, state) VALUES (?, ?)").run(roomId, JSON.stringify(state));
  }

  /** Its lists go too. */
  forgetRoom(roomId: string) {
    for (const table of ["rooms", "roomItems"])
      this.#database.prepare(`DELETE FROM ${table} WHERE roomId = ?`).run(roomId);
  }

  keptRooms() {
    // Of a room that stopped before its state was kept.
    this.#database.exec("DELETE FROM roomItems WHERE roomId NOT IN (SELECT roomId FROM rooms)");
    const rows = this.#database.prepare("SELECT roomId, state FROM rooms").all() as { roomId: string; state: string }[];
    return rows.map(({ roomId, state }) => ({ roomId, state: JSON.parse(state) as unknown }));
  }

  /** Adds to one of a running event's lists. */
  keepItem(roomId: string, list: string, item: unknown) {
    this.#database
      .prepare("INSERT INTO roomItems (roomId, list, item) VALUES (?, ?, ?)")
      .run(roomId, list, JSON.stringify(item));
  }

  /** The latest, oldest first. */
  keptItems(roomId: string, list: string, most: number) {
    const rows = this.#database
      .prepare("SELECT item FROM roomItems WHERE roomId = ? AND list = ? ORDER BY number DESC LIMIT ?")
      .all(roomId, list, most) as { item: string }[];
    return rows.map(({ item }) => JSON.parse(item) as unknown).reverse();
  }

  /** One taking place of an event, for its participation logs. The same start time replaces what was kept. */
  keepOccurrence(eventId: number, occurrence: Occurrence) {
    this.#database
      .prepare("REPLACE INTO occurrences (eventId, startTime, occurrence) VALUES (?, ?, ?)")
      .run(eventId, occurrence.startTime, JSON.stringify(occurrence));
  }

  /** The latest first. */
  occurrencesOf(eventId: number) {
    const rows = this.#database
      .prepare("SELECT occurrence FROM occurrences WHERE eventId = ? ORDER BY startTime DESC")
      .all(eventId) as { occurrence: string }[];
    return rows.map(({ occurrence }) => JSON.parse(occurrence) as Occurrence);
  }
}
