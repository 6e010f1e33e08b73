import type { DatabaseSync } from "node:sqlite";
import { setImmediate } from "node:timers/promises";
import type { MailKey } from "../../protocol/webinar/mail-template.ts";
import { isTooEarly, isTooLate } from "../../protocol/webinar/reminder-rules.ts";
import { inParts } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { again, contained } from "../listeners.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { RoomStore } from "../room/room-store.ts";
import type { RegistrationMails } from "./registration-mails.ts";
import type { Registration, Registrations } from "./registrations.ts";

const [second, minute, hour] = [1000, 60_000, 3_600_000];
type Reminder = Exclude<MailKey, "confirmation" | "followup">;
/** How long before the start each reminder is due. */
const leads: Record<Reminder, number> = {
  reminder48: 48 * hour,
  reminder24: 24 * hour,
  reminder1: hour,
  reminder10: 10 * minute,
};
/** The last one first. */
const reminders = (Object.entries(leads) as [Reminder, number][]).sort(([, one], [, other]) => one - other);
/** How long after the end people are thanked. Later they have forgotten what it was about. */
const latestFollowup = 24 * hour;

interface ReminderParts {
  database: DatabaseSync;
  events: EventStore;
  registrations: Registrations;
  registrationMails: RegistrationMails;
  runningEvents: RunningEvents;
  roomStore: RoomStore;
}

/** Reminds people of their webinars, and thanks them afterwards. Each mail is sent once, even across a restart. */
export class Reminders {
  readonly #parts: ReminderParts;
  /** Mails that everybody has by now for whom they are meant. */
  readonly #done = new Set<string>();
  #isStopped = false;
  readonly #stop: () => void;

  constructor(parts: ReminderParts) {
    this.#parts = parts;
    parts.database.exec(`
      CREATE TABLE IF NOT EXISTS sentMails (
        registrationId INTEGER NOT NULL REFERENCES registrations ON DELETE CASCADE,
        kind TEXT NOT NULL, startTime INTEGER NOT NULL, PRIMARY KEY (registrationId, kind, startTime)
      ) STRICT, WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS endedReminders (
        registrationId INTEGER PRIMARY KEY REFERENCES registrations ON DELETE CASCADE
      ) STRICT;
      DROP INDEX IF EXISTS eventsByStart; -- of earlier versions
      CREATE INDEX IF NOT EXISTS eventsByEnd ON events (endTime);
    `);
    // Begins at once, for what was missed while the back end was off.
    this.#stop = again("Sending reminders", 15 * second, () => this.#sendDue());
  }

  stop() {
    this.#stop();
    this.#isStopped = true;
  }

  async #sendDue() {
    const now = Date.now();
    const { database, events } = this.#parts;
    const near = database
      .prepare(
        `SELECT eventId FROM events
         WHERE endTime >= ? AND startTime <= ? AND eventId IN (SELECT eventId FROM registrations)`,
      )
      .all(now - latestFollowup, now + 48 * hour);
    for (const { eventId } of near) {
      await setImmediate(); // others have their turn
      if (this.#isStopped) return;
      await contained(`Reminding of event ${String(eventId)}`, async () => {
        const event = events.eventById(Number(eventId));
        if (event) await this.#sendDueOf(event, now);
      });
    }
  }

  /**
   * Sends a reminder by hand, to everybody who comes and hasn't ended the reminders. It doesn't come again by itself,
   * unless this was long before. Answers with how many people get it.
   */
  async sendNow(event: StoredEvent, key: MailKey) {
    const [, said = 0] = reminders.find(([kind]) => kind === key) ?? [];
    let reached = 0;
    for await (const some of inParts(this.#listening(event))) {
      const now = this.#parts.events.eventById(event.eventId); // it may be changed, or gone
      if (!now) continue;
      transaction(this.#parts.database, () => {
        if (!isTooEarly(said, now.startTime - Date.now())) this.#mark(now, key, some);
        reached += this.#parts.registrationMails.remind(now, key, some, nextMoment(now)).reached;
      });
    }
    return reached;
  }

  /** Skips reminders whose moment has passed when a webinar is moved: people are told of the new time anyway. */
  skipPast(event: StoredEvent) {
    const now = Date.now();
    const past = reminders.filter(([, before]) => event.startTime - before <= now);
    const mark = this.#parts.database.prepare(
      "INSERT OR IGNORE INTO sentMails SELECT registrationId, ?, ? FROM registrations WHERE eventId = ?",
    );
    for (const [kind] of past) mark.run(kind, event.startTime, event.eventId);
  }

  end({ registrationId }: Registration) {
    this.#parts.database.prepare("INSERT OR IGNORE INTO endedReminders VALUES (?)").run(registrationId);
  }

  async #sendDueOf(event: StoredEvent, now: number) {
    const { registrationMails, runningEvents } = this.#parts;
    if (!registrationMails.maySend(event)) return;
    if (now < event.startTime) {
      // After the back end was off, only the last reminder is sent: nobody reads two at once.
      const due = reminders.find(([, before]) => event.startTime - before <= now);
      if (!due || !registrationMails.isOn(event, due[0])) return;
      const [kind, before] = due;
      // "We meet tomorrow" isn't true on the day itself. A last call is worth having, also when it is late.
      if (before >= 24 * hour && isTooLate(before, event.startTime - now)) return;
      await this.#sendOnce(event, kind, (one) => one.registeredAt < event.startTime - before);
    } else if (
      event.endTime < now &&
      now < event.endTime + latestFollowup &&
      !runningEvents.isAttended(event.eventNumber)
    ) {
      if (!registrationMails.isOn(event, "followup") || this.#done.has(runOf(event, "followup"))) return;
      const codes = this.#codesSeen(event);
      await this.#sendOnce(event, "followup", (one) =>
        [one.accessCode, one.mailedCode].some((code) => code !== null && codes.has(code)),
      );
    }
  }

  /** Sends a mail to hundreds at a time, and notes them with it: a restart goes on where it stopped. */
  async #sendOnce(event: StoredEvent, kind: MailKey, isMeant: (one: Registration) => boolean) {
    const { database, events, registrationMails } = this.#parts;
    if (this.#done.has(runOf(event, kind))) return;
    const known = new Set(
      database
        .prepare(
          `SELECT registrationId FROM sentMails JOIN registrations USING (registrationId)
           WHERE eventId = ? AND kind = ? AND startTime = ?`,
        )
        .all(event.eventId, kind, event.startTime)
        .map(({ registrationId }) => Number(registrationId)),
    );
    const due = this.#listening(event).filter((one) => !known.has(one.registrationId) && isMeant(one));
    for await (const some of inParts(due)) {
      const now = events.eventById(event.eventId); // it may have another name or link by now
      if (now?.startTime !== event.startTime) return; // moved meanwhile, of which they are told
      transaction(database, () => {
        this.#mark(now, kind, some);
        registrationMails.remind(now, kind, some, nextMoment(now));
      });
    }
    this.#done.add(runOf(event, kind));
  }

  #mark({ startTime }: StoredEvent, kind: MailKey, people: readonly Registration[]) {
    const mark = this.#parts.database.prepare("INSERT OR IGNORE INTO sentMails VALUES (?, ?, ?)");
    transaction(this.#parts.database, () => {
      for (const { registrationId } of people) mark.run(registrationId, kind, startTime);
    });
  }

  #listening({ eventId }: StoredEvent) {
    const ended = new Set(
      this.#parts.database
        .prepare(
          "SELECT registrationId FROM endedReminders JOIN registrations USING (registrationId) WHERE eventId = ?",
        )
        .all(eventId)
        .map(({ registrationId }) => Number(registrationId)),
    );
    return this.#parts.registrations.comingTo(eventId).filter((one) => !ended.has(one.registrationId));
  }

  /** The codes of people who were there, but not on a day from before the webinar was moved. */
  #codesSeen({ eventId, startTime }: StoredEvent) {
    const visits = this.#parts.roomStore
      .occurrencesOf(eventId)
      .flatMap((occurrence) => ((occurrence.endTime ?? Infinity) > startTime ? occurrence.visits : []));
    return new Set(visits.map(({ accessCode }) => accessCode.toUpperCase()));
  }
}

/** Until when a mail that is written now tells the truth: the next reminder, the start, the end, or the last thanks. */
function nextMoment({ startTime, endTime }: StoredEvent) {
  const moments = [...reminders.map(([, before]) => startTime - before), startTime, endTime, endTime + latestFollowup];
  return Math.min(...moments.filter((moment) => moment > Date.now()));
}

const runOf = ({ eventId, startTime }: StoredEvent, kind: MailKey) => [eventId, kind, startTime].join(" ");
