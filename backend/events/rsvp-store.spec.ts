/*
 * Fills one event's list from a single payer until it is refused, then checks that another payer
 * still gets in.
 */
import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { RsvpStore } from "./rsvp-store.ts";

it("keeps a place for others, however many requests one network makes up", () => {
  const database = new DatabaseSync(":memory:");
  // node:sqlite enforces foreign keys by default, so event 1 must exist before anybody can ask.
  database.exec("CREATE TABLE events (eventId INTEGER PRIMARY KEY); INSERT INTO events VALUES (1)");
  const rsvps = new RsvpStore(database);
  const ask = (name: string, payer: string) => {
    const person = { email: `${name}@example.com`, firstName: name, lastName: "", companyName: "", region: "" };
    return rsvps.ask(1, person, payer);
  };
  let hall = 0;
  while (ask(`p${String(hall)}`, "a network")) hall++;
  expect(hall).toBeGreaterThanOrEqual(3000);
  expect(ask("ada", "another one")).toBe(true);
});
