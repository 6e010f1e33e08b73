import type { DatabaseSync } from "node:sqlite";
import type { Occurrence, RoomPlatform } from "./platform.ts";

/**
 * Running events and who took part in past ones. Rooms forward sound in this process and must not wait for the disk:
 * `database` is a connection of its own whose writes survive a crash of the process, not a power cut.
 */
export class RoomStore implements Pick<RoomPlatform, "keepRoom" | "keptRooms" | "keepOccurrence"> {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      PRAGMA synchronous = NORMAL;
      CREATE TABLE IF NOT EXISTS rooms (roomId TEXT PRIMARY KEY, state TEXT NOT NULL) STRICT;
      CREATE TABLE IF NOT EXISTS occurrences (
        eventId INTEGER NOT NULL, startTime INTEGER NOT NULL, occurrence TEXT NOT NULL, PRIMARY KEY (eventId, startTime)
      ) STRICT;
    `);
  }

  keepRoom(roomId: string, state: object | null) {
    if (state)
      this.#database.prepare("REPLACE INTO rooms (roomId, state) VALUES (?, ?)").run(roomId, JSON.stringify(state));
    else this.#database.prepare("DELETE FROM rooms WHERE roomId = ?").run(roomId);
  }

  keptRooms() {
    const rows = this.#database.prepare("SELECT roomId, state FROM rooms").all() as { roomId: string; state: string }[];
    return rows.map(({ roomId, state }) => ({ roomId, state: JSON.parse(state) as unknown }));
  }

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
