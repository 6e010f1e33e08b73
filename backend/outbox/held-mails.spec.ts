import { DatabaseSync } from "node:sqlite";
import { expect, it, vi } from "vitest";
import { GroupLayout } from "../../protocol/enumerations.ts";
import type { Accounts } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { EventStore } from "../events/event-store.ts";
import { Invitations } from "../events/invitations.ts";
import { RsvpStore } from "../events/rsvp-store.ts";
import { Listeners } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import { HeldMails } from "./held-mails.ts";
import { Outbox } from "./outbox.ts";

it("invites people when there is room for it, if there was none on the day on which their host's address was proved", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "error").mockReturnValue();
  const database = new DatabaseSync(":memory:");
  database.exec(`
    CREATE TABLE users (id INTEGER PRIMARY KEY, firstName TEXT, lastName TEXT, email TEXT) STRICT;
    INSERT INTO users VALUES (1, 'Ana', 'Lopez', 'ana@example.com');
  `);
  const proved = new Listeners<[number]>();
  let [isProved, isFull] = [false, true];
  const accounts = { proved, isProved: () => isProved } as unknown as Accounts;
  const expectFrom = () => {
    if (isFull) throw new Refusal("Too many today", 429);
  };
  const outbox = new Outbox(database, database, false);
  const events = new EventStore(database);
  const invitations = new Invitations(
    database,
    outbox,
    { expectFrom, askerOf: () => null } as unknown as Attempts,
    accounts,
    events,
    new RsvpStore(database),
  );
  const held = new HeldMails(accounts, [invitations]);
  const later = Date.now() + 1_000_000;
  const when = { startTime: later, endTime: later, layout: GroupLayout.Square };
  const event = events.create({ ...when, userId: 1, eventNumber: "Tea1", inviteEmaillist: "bo@example.com" });
  if (event) invitations.sendForNew(event);

  isProved = true;
  proved.call(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(outbox.mailsTo("bo@example.com")).toHaveLength(0);
  isFull = false;
  await vi.advanceTimersByTimeAsync(2 * 60 * 60_000);
  expect(outbox.mailsTo("bo@example.com")).toHaveLength(1);
  held.stop();
  vi.useRealTimers();
});
