/*
 * Opens databases in temporary folders with step lists of its own, to play several versions of the
 * program one after another. How many steps a list has is the version, which the file remembers;
 * opening with a longer list first copies the data and then runs the missing steps. The other
 * tests make nightly copies under a faked clock and while another connection writes, and run the
 * program's real steps over hand-made rows of a running event.
 */
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it, onTestFinished, vi } from "vitest";
import { copyEachNight, copyNow } from "./copies.ts";
import { openDatabase } from "./database.ts";

/**
 * The step and the second table text describe the same column, as they do in the program: existing
 * tables get it from the step, new ones from CREATE TABLE.
 */
const added = { table: "people", change: "ALTER TABLE people ADD COLUMN city TEXT" };
const tables = {
  before: "CREATE TABLE IF NOT EXISTS people (name TEXT) STRICT",
  now: "CREATE TABLE IF NOT EXISTS people (name TEXT, city TEXT) STRICT",
};

it.each(["an earlier version's", "a new"] as const)("gives %s data folder the latest columns, once", (kind) => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  if (kind !== "a new") {
    // An empty list stands for the earlier version: the table is made and the file's version stays
    // 0.
    const before = openDatabase(folder, []);
    before.exec(tables.before);
    before.exec("INSERT INTO people VALUES ('Ana')");
    before.close();
  }
  for (const city of ["Oslo", "Rome"]) {
    // No table named "later" exists, so its step is skipped but still counted, and the version
    // becomes 2. The second round then runs no step; adding city again would throw. In a new
    // folder both steps are skipped, as people is made only afterwards.
    const database = openDatabase(folder, [{ table: "later", change: "ALTER TABLE later ADD COLUMN x TEXT" }, added]);
    database.exec(tables.now);
    database.prepare("INSERT INTO people (name, city) VALUES ('Bo', ?)").run(city);
    database.close();
  }
  const database = openDatabase(folder);
  const names = database.prepare("SELECT name, city FROM people").all();
  database.close();
  const bo = [
    { name: "Bo", city: "Oslo" },
    { name: "Bo", city: "Rome" },
  ];
  expect(names).toEqual(kind === "a new" ? bo : [{ name: "Ana", city: null }, ...bo]);
});

it("keeps copies from before the last two updates, and leaves newer data alone", () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const changes: (typeof added)[] = [];
  // Opens with 0, 1, 2 and 3 steps, and below with 4. Each opening but the first copies the data
  // before its new step, so the copies end with name, first, second and third. Two are kept:
  // second and third.
  for (const column of ["first", "second", "third", "fourth"]) {
    const database = openDatabase(folder, changes);
    database.exec(tables.before);
    database.close();
    changes.push({ table: "people", change: `ALTER TABLE people ADD COLUMN ${column} TEXT` });
  }
  openDatabase(folder, changes).close();
  const copies = readdirSync(join(folder, "copies")).map((name) => join(folder, "copies", name));
  const versions = copies.map((copy) => {
    const database = new DatabaseSync(copy, { readOnly: true });
    const { sql } = database.prepare("SELECT sql FROM sqlite_schema").get() as { sql: string };
    database.close();
    // A new column goes to the end of the stored CREATE TABLE, so the one before the closing
    // bracket tells how old the copy is.
    return /(\w+) TEXT\)/.exec(sql)?.[1];
  });
  expect(versions).toEqual(["second", "third"]);
  // The file is at version 4 and this list has one step, so it is refused before anything runs.
  expect(() => openDatabase(folder, [added])).toThrow("these data are of a newer Vimo");
});

it("copies the database once a night", async () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
  // At noon the last 3 o'clock has passed and there is no copy, so the first look makes one at
  // once.
  vi.setSystemTime(new Date().setHours(12, 0, 0, 0));
  openDatabase(folder, []).close();
  const stop = copyEachNight(folder);
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
    rmSync(folder, { recursive: true });
  });
  const hour = 3_600_000;
  // A copy in progress ends in .new and isn't counted.
  const copies = () => readdirSync(join(folder, "copies")).filter((name) => name.endsWith(".sqlite")).length;
  // Half an hour holds three looks, ten minutes apart. The first starts a copy and notes the
  // night, so the other two start none. The 24 hours below pass 3 o'clock once, which gives the
  // second copy.
  vi.advanceTimersByTime(hour / 2);
  await vi.waitFor(() => expect(copies()).toBe(1));
  vi.advanceTimersByTime(24 * hour);
  await vi.waitFor(() => expect(copies()).toBe(2));
});

it("copies the database while others write", async () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const database = openDatabase(folder, []);
  database.exec(tables.before);
  database.exec("INSERT INTO people VALUES ('Ana')");
  // Not awaited yet, so that the next insert falls into the copying. Whether Bo gets into the copy
  // is left open; Ana was stored before and must be there.
  const copying = copyNow(folder);
  database.exec("INSERT INTO people VALUES ('Bo')");
  await copying;
  const [name = ""] = readdirSync(join(folder, "copies"));
  const copy = new DatabaseSync(join(folder, "copies", name), { readOnly: true });
  expect(copy.prepare("SELECT name FROM people").all()).toContainEqual({ name: "Ana" });
  copy.close();
  database.close();
});

it("brings a running event's guests up to date, with what they voted and asked", () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const before = openDatabase(folder, []);
  // The other tables of the real steps don't exist in this file, so only the steps for roomEntries
  // run.
  before.exec(
    "CREATE TABLE roomEntries (roomId TEXT, map TEXT, id TEXT NOT NULL, item TEXT, UNIQUE (roomId, map, id))",
  );
  const add = before.prepare("INSERT INTO roomEntries VALUES ('100', ?, ?, ?)");
  const person = { record: { id: "bo000000", isTriviaHost: true }, identity: { secretHash: "hash" } };
  add.run("people", "here bo000000", JSON.stringify(person));
  // Bo's id is a place in the event and is replaced by the secret's hash. Ana's matches no
  // person's place and must stay as it is.
  for (const voter of ["bo000000", "ana@vimo.test"]) add.run("pollVotes", voter, "{}");
  for (const askedBy of ["bo000000", "ana@vimo.test"])
    add.run("questions", `of ${askedBy}`, JSON.stringify({ askedBy }));
  // Reading a field from this text would make SQLite fail and undo the whole update, so the steps
  // have to check that it is valid first.
  add.run("questions", "damaged", "{");
  before.close();

  const database = openDatabase(folder);
  // Updates keep the rowid, so the entries come in the order they were added, even where their ids
  // changed.
  const entries = database.prepare("SELECT id, item FROM roomEntries ORDER BY rowid").all();
  database.close();
  expect(entries.map(({ id, item }) => `${String(id)} ${String(item)}`)).toEqual([
    expect.stringContaining('"isTriviaHost":true,"isCoHost":true'),
    "hash {}",
    "ana@vimo.test {}",
    'of bo000000 {"askedBy":"hash"}',
    'of ana@vimo.test {"askedBy":"ana@vimo.test"}',
    "damaged {",
  ]);
});
