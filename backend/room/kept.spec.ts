/*
 * Checks KeptList and KeptMap against a real database in a temporary folder. Each test changes a
 * list or map, then calls open again: the second pair shares the room but restores itself from the
 * folder, so it shows what has reached the disk and not what is merely in memory. Timers are
 * faked, so changes that wait to be stored stay waiting until a test advances the clock or
 * suspends the room. The databases in undo stay open until the test ends, and are closed before
 * their folder is removed.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Server } from "socket.io";
import * as v from "valibot";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { EventRecord } from "../../protocol/event-record.ts";
import { openDatabase } from "../database.ts";
import { KeptList } from "./kept-list.ts";
import { KeptMap } from "./kept-map.ts";
import { RoomStore } from "./room-store.ts";
import { Room } from "./room.ts";

const message = v.object({ by: v.string(), text: v.string() });
const stroke = v.object({ points: v.number() });

let folder: string;
let room: Room;
let undo: (() => void)[];

/** What a back end finds when it starts after another one was killed, which closed nothing. */
function open() {
  const database = openDatabase(folder);
  database.exec("CREATE TABLE IF NOT EXISTS events (eventId INTEGER PRIMARY KEY)");
  undo.push(() => {
    database.close();
  });
  const store = new RoomStore(database);
  const list = new KeptList(room, store, "chat", message, ({ by }) => by);
  const map = new KeptMap(room, store, "board", stroke);
  list.restore();
  map.restore();
  return { database, list, map };
}

beforeEach(() => {
  vi.useFakeTimers();
  folder = mkdtempSync(join(tmpdir(), "vimo-"));
  room = new Room("100", {} as EventRecord, new Server());
  undo = [];
});
afterEach(() => {
  room.close();
  for (const close of undo) close();
  rmSync(folder, { recursive: true });
  vi.useRealTimers();
});

it("a flood of one person's messages takes away only their own", () => {
  const { list } = open();
  list.add({ by: "ana", text: "Agenda" });
  // Each of these takes one place, but a text of 20,000 takes 41: its JSON has 20,021 letters, at
  // 500 a place. With Ana's one and Bo's 600, 34 of Cy's fit (1995 of 2000 places). From the 35th
  // on Cy fills the most, so Cy's own oldest goes.
  for (let count = 0; count < 600; count++) list.add({ by: "bo", text: String(count) });
  for (let count = 0; count < 60; count++) list.add({ by: "cy", text: "x".repeat(20_000) });
  for (const { items } of [list, open().list]) {
    expect(items[0]).toEqual({ by: "ana", text: "Agenda" });
    expect(items.findLast(({ by }) => by === "bo")).toEqual({ by: "bo", text: "599" });
    expect(JSON.stringify(items).length).toBeLessThan(1_100_000);
  }
});

it("writes one row of ten thousand when one changes", () => {
  const { database, map } = open();
  for (let id = 0; id < 10_000; id++) map.grow(String(id), { points: id });
  // Stores at once what grow has only marked. Otherwise the ten thousand would still wait for the
  // timer, and the second opening would find nothing but the 7.
  room.suspend();
  const written = () => (database.prepare("SELECT total_changes() AS rows").get() as { rows: number }).rows;
  const before = written();
  map.set("7", { points: -7 });
  expect(written() - before).toBe(1);

  const { items } = open().map;
  expect(items.size).toBe(10_000);
  expect([...items].slice(6, 9)).toEqual([
    ["6", { points: 6 }],
    ["7", { points: -7 }],
    ["8", { points: 8 }],
  ]);
});

it("writes what grows once a second, and nothing that was removed", () => {
  const { map } = open();
  for (const points of [1, 2, 3]) map.grow("line", { points });
  map.grow("gone", { points: 1 });
  map.delete("gone");
  // The line is still waiting for its second, and the deletion was written at once, which also
  // took "gone" off the waiting ids.
  expect(open().map.items.size).toBe(0);
  vi.advanceTimersByTime(1000);
  expect([...open().map.items]).toEqual([["line", { points: 3 }]]);
  map.clear();
  expect(open().map.items.size).toBe(0);
});

it("goes on while the disk is full, and keeps what happened meanwhile as soon as it can", () => {
  const { database, map } = open();
  const limit = (pages: number) => database.exec(`PRAGMA max_page_count = ${String(pages)}`);
  limit(1); // as few as there are
  const logged = vi.spyOn(console, "error").mockReturnValue();
  for (let id = 0; id < 1000; id++) map.set(String(id), { points: id });
  // Some rows may still fit into pages the database already has, so the test asks for fewer than
  // 1000 on the disk, not for none. The first failure is logged and plans another try; those after
  // it find the try planned and stay silent.
  expect(map.items.size).toBe(1000);
  expect(open().map.items.size).toBeLessThan(1000);
  expect(logged).toHaveBeenCalledOnce();

  limit(100_000);
  vi.advanceTimersByTime(1000);
  expect(open().map.items).toEqual(map.items);
  logged.mockRestore();
});

it("does without what the disk has damaged, and keeps all else", () => {
  const { database, list, map } = open();
  for (const text of ["one", "two"]) list.add({ by: "ana", text });
  for (const id of ["a", "b"]) map.set(id, { points: 1 });
  // Two kinds of damage: nine characters can't hold a whole message, so its JSON is broken, while
  // '{}' is sound JSON but lacks the points that the schema asks for.
  database.exec("UPDATE roomItems SET item = substr(item, 1, 9) WHERE item LIKE '%one%'");
  database.exec("UPDATE roomEntries SET item = '{}' WHERE id = 'a'");
  const after = open();
  expect(after.list.items).toEqual([{ by: "ana", text: "two" }]);
  expect([...after.map.items.keys()]).toEqual(["b"]);
});
