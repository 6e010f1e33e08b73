/*
 * Fills an in-memory database with events of six busy hosts and one quiet one, then checks that
 * the quiet host still stands in both capped lists. Foreign keys need the bare `users` table
 * before `EventStore` adds its own.
 */
import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { GroupLayout } from "../../protocol/enumerations.ts";
import { EventStore } from "./event-store.ts";

it("lets nobody fill a list that others stand in too", () => {
  const database = new DatabaseSync(":memory:");
  database.exec(`
    CREATE TABLE users (id INTEGER PRIMARY KEY, firstName TEXT, lastName TEXT, email TEXT) STRICT;
    INSERT INTO users (id) VALUES (1), (2), (3), (4), (5), (6), (7);
  `);
  const events = new EventStore(database);
  const now = Date.now();
  const show = (userId: number, at: number, startTime: number) => {
    const times = { startTime, endTime: startTime + 1 };
    const film = {
      eventName: "Film",
      isWatchPartyMode: 1,
      vodLink: "/film",
      inviteEmaillist: "ada@example.com",
    } as const;
    const event = {
      ...times,
      ...film,
      userId,
      eventNumber: `${String(userId)}E${String(at)}`,
      layout: GroupLayout.Square,
    };
    events.showRecording(events.create(event)?.eventId ?? 0, "public");
  };
  // Six hosts with up to 100 places each could fill all 500 rows. Ranking by place first yields 7
  // first events, so user 2 stays in.
  for (const greedy of [1, 3, 4, 5, 6, 7])
    for (let at = 0; at < 150; at++) {
      show(greedy, at, now - 1000 - at);
      show(greedy, 1000 + at, now + 60_000 + at);
    }
  // User 2's events are the oldest recording and the latest invitation, so each sorted list must
  // end with one of them.
  show(2, 0, now - 2_000_000);
  show(2, 1, now + 2_000_000);
  const ada = { email: "ada@example.com", userId: 8 };
  for (const list of [events.eventsWithPublicRecording(), events.eventsInviting(ada, { from: now })]) {
    expect(list).toHaveLength(500);
    expect(list.at(-1)).toMatchObject({ userId: 2 });
  }
});
