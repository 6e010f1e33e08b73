import type { DatabaseSync } from "node:sqlite";
import {
  defaultPlacement,
  placementOf,
  type PollPlacement,
  type PollQuestionBank,
} from "../../protocol/poll-record.ts";
import { unlessDamaged } from "../damaged-rows.ts";
import type { StoredEvent } from "../events/event-store.ts";

type OfEvent = Pick<StoredEvent, "eventId" | "eventNumber">;

/** The saved polls of events, in the order in which they were written, and where others show them. */
export class PollStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    // A poll's id is never given twice, as pages keep results by it.
    database.exec(`
      CREATE TABLE IF NOT EXISTS polls (
        pollId INTEGER PRIMARY KEY AUTOINCREMENT, eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE,
        poll TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS pollsOfEvent ON polls (eventId, pollId);
      CREATE TABLE IF NOT EXISTS pollPlacements (
        eventId INTEGER PRIMARY KEY REFERENCES events ON DELETE CASCADE, placement TEXT NOT NULL
      ) STRICT;
    `);
  }

  add({ eventId }: OfEvent, poll: PollQuestionBank) {
    const { lastInsertRowid } = this.#database
      .prepare("INSERT INTO polls (eventId, poll) VALUES (?, ?)")
      .run(eventId, JSON.stringify(poll));
    return Number(lastInsertRowid);
  }

  /** Copies another event's polls into this one. */
  copy({ eventId: source }: OfEvent, { eventId }: OfEvent) {
    for (const copy of [
      "INSERT INTO polls (eventId, poll) SELECT ?, poll FROM polls WHERE eventId = ? ORDER BY pollId",
      "INSERT INTO pollPlacements SELECT ?, placement FROM pollPlacements WHERE eventId = ?",
    ])
      this.#database.prepare(copy).run(eventId, source);
  }

  /** Changes a poll. Fields that are left out stay. */
  change(pollId: number, poll: object) {
    this.#database
      .prepare("UPDATE polls SET poll = json_patch(poll, ?) WHERE pollId = ?")
      .run(JSON.stringify(poll), pollId);
  }

  /** The id of the event that a poll belongs to. */
  eventOf(pollId: number) {
    const row = this.#database.prepare("SELECT eventId FROM polls WHERE pollId = ?").get(pollId);
    return (row as { eventId: number } | undefined)?.eventId ?? null;
  }

  /** An event's polls. The first one also says where they are placed. */
  pollsOf({ eventId, eventNumber }: OfEvent): PollQuestionBank[] {
    const rows = this.#database
      .prepare("SELECT pollId, poll FROM polls WHERE eventId = ? ORDER BY pollId")
      .all(eventId) as { pollId: number; poll: string }[];
    const placement = this.placementOf(eventId);
    const polls = rows.flatMap(
      ({ pollId, poll }) =>
        unlessDamaged(`poll ${String(pollId)}`, () => ({ ...(JSON.parse(poll) as PollQuestionBank), pollId })) ?? [],
    );
    return polls.map((poll, index) => ({
      ...poll,
      eventId: eventNumber,
      configuration: index === 0 ? JSON.stringify(placement) : "",
    }));
  }

  delete(pollId: number) {
    this.#database.prepare("DELETE FROM polls WHERE pollId = ?").run(pollId);
  }

  placementOf(eventId: number): PollPlacement {
    const row = this.#database.prepare("SELECT placement FROM pollPlacements WHERE eventId = ?").get(eventId);
    return placementOf((row as { placement: string } | undefined)?.placement) ?? defaultPlacement;
  }

  place(eventId: number, placement: PollPlacement) {
    this.#database
      .prepare("REPLACE INTO pollPlacements (eventId, placement) VALUES (?, ?)")
      .run(eventId, JSON.stringify(placement));
  }
}
