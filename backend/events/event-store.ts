import type { DatabaseSync } from "node:sqlite";
import { addressesOf, type EventRecord } from "../../protocol/event-record.ts";
import type { RecordingVisibility } from "../../protocol/rest/event-list-calls.ts";
import { transaction } from "../database.ts";
import { demoEvent } from "./demo-event.ts";

/** An event as it is stored: with an id, a number, an owner and its times. */
export type StoredEvent = EventRecord & {
  eventId: number;
  eventNumber: string;
  userId: number;
  startTime: number;
  endTime: number;
  recordingStatus?: RecordingVisibility | null;
};

interface Row {
  eventId: number;
  eventNumber: string;
  userId: number;
  startTime: number;
  endTime: number;
  record: string;
  recordingStatus: RecordingVisibility | null;
}

/** Events and who is invited to them. A number belongs to one event: the table itself refuses a second one. */
export class EventStore {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS events (
        eventId INTEGER PRIMARY KEY AUTOINCREMENT, eventNumber TEXT NOT NULL UNIQUE COLLATE NOCASE,
        userId INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
        startTime INTEGER NOT NULL, endTime INTEGER NOT NULL, record TEXT NOT NULL,
        recordingStatus TEXT -- who may watch a past watch party: "private", "public" or nobody
      ) STRICT;
      CREATE INDEX IF NOT EXISTS eventsOfUser ON events (userId, endTime);
      CREATE TABLE IF NOT EXISTS invitations (
        email TEXT NOT NULL, eventId INTEGER NOT NULL REFERENCES events ON DELETE CASCADE, PRIMARY KEY (email, eventId)
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS invitationsOfEvent ON invitations (eventId);
    `);
  }

  /** Null when another event has the number. */
  create(event: Omit<StoredEvent, "eventId">): StoredEvent | null {
    return this.#unlessTaken(() => {
      const { lastInsertRowid } = this.#database
        .prepare("INSERT INTO events (eventNumber, userId, startTime, endTime, record) VALUES (?, ?, ?, ?, ?)")
        .run(event.eventNumber, event.userId, event.startTime, event.endTime, JSON.stringify(event));
      const stored = { ...event, eventId: Number(lastInsertRowid) };
      this.#invite(stored);
      return stored;
    });
  }

  /** Null when another event has the number. */
  update(event: StoredEvent): StoredEvent | null {
    return this.#unlessTaken(() => {
      this.#database
        .prepare("UPDATE events SET eventNumber = ?, startTime = ?, endTime = ?, record = ? WHERE eventId = ?")
        .run(event.eventNumber, event.startTime, event.endTime, JSON.stringify(event), event.eventId);
      this.#database.prepare("DELETE FROM invitations WHERE eventId = ?").run(event.eventId);
      this.#invite(event);
      return event;
    });
  }

  delete(eventId: number) {
    this.#database.prepare("DELETE FROM events WHERE eventId = ?").run(eventId);
  }

  eventById(eventId: number): StoredEvent | null {
    return this.#one("eventId = ?", eventId);
  }

  eventByNumber(eventNumber: string): StoredEvent | null {
    return eventNumber === demoEvent.eventNumber ? demoEvent : this.#one("eventNumber = ?", eventNumber);
  }

  /** A user's own events that end at `from` or later and start at `until` or earlier, by their start. */
  eventsOf(userId: number, from = 0, until = Number.MAX_SAFE_INTEGER) {
    return this.#all("userId = ? AND endTime >= ? AND startTime <= ? ORDER BY startTime, eventId", userId, from, until);
  }

  /** The same for events of others that an address is invited to. */
  eventsInviting(email: string, from = 0, until = Number.MAX_SAFE_INTEGER) {
    return this.#all(
      `eventId IN (SELECT eventId FROM invitations WHERE email = ?) AND endTime >= ? AND startTime <= ?
       ORDER BY startTime, eventId`,
      email.toLowerCase(),
      from,
      until,
    );
  }

  /** Watch parties whose recording their hosts show to everyone, latest first. */
  eventsWithPublicRecording() {
    return this.#all("recordingStatus = 'public' ORDER BY startTime DESC, eventId LIMIT 200");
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

  #unlessTaken(write: () => StoredEvent) {
    try {
      return transaction(this.#database, write);
    } catch (error) {
      if (error instanceof Error && error.message.includes("UNIQUE constraint failed: events.eventNumber")) return null;
      throw error;
    }
  }

  #one(condition: string, value: number | string) {
    const row = this.#database.prepare(`SELECT * FROM events WHERE ${condition}`).get(value);
    return row ? eventOf(row as unknown as Row) : null;
  }

  /** Without the long texts, which no list shows. */
  #all(condition: string, ...values: (number | string)[]) {
    const record = `json_remove(record, ${longTexts.map((field) => `'$.${field}'`).join(", ")}) AS record`;
    const columns = `eventId, eventNumber, userId, startTime, endTime, recordingStatus, ${record}`;
    const rows = this.#database.prepare(`SELECT ${columns} FROM events WHERE ${condition}`).all(...values);
    return (rows as unknown as Row[]).map(eventOf);
  }
}

const longTexts = [
  "hostMessage",
  "eventDescription",
  "description",
  "wishlist",
  "webinarDetails",
  "invitationMessage",
  "inviteEmaillist",
  "toInviteEmaillist",
  "ccInviteEmaillist",
  "bccInviteEmaillist",
  "approvedUserList",
  "registrationPageConfig",
  "registrationPageSettings",
  "emailSectionConfig",
  "emailSettings",
  "feedbackFormConfig",
] as const satisfies (keyof EventRecord)[];

/** Every address that an event's lists name, once. */
export const invitedTo = (event: Partial<EventRecord>) =>
  new Set(
    [
      event.inviteEmaillist,
      event.toInviteEmaillist,
      event.ccInviteEmaillist,
      event.bccInviteEmaillist,
      event.presenterInviteList,
      event.actorEmaillist,
      event.broadcasterEmailId,
    ].flatMap(addressesOf),
  );

const eventOf = ({ record, ...columns }: Row): StoredEvent => ({
  ...(JSON.parse(record) as EventRecord),
  ...columns,
  isWatchPartyPublic: columns.recordingStatus ? 1 : 0,
});
