import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { openDatabase } from "./database.ts";

const added = { table: "people", change: "ALTER TABLE people ADD COLUMN city TEXT" };
const tables = {
  before: "CREATE TABLE IF NOT EXISTS people (name TEXT) STRICT",
  now: "CREATE TABLE IF NOT EXISTS people (name TEXT, city TEXT) STRICT",
};

it.each(["an earlier version's", "a new"] as const)("gives %s data folder the latest columns, once", (kind) => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  if (kind !== "a new") {
    const before = openDatabase(folder, []);
    before.exec(tables.before);
    before.exec("INSERT INTO people VALUES ('Ana')");
    before.close();
  }
  for (const city of ["Oslo", "Rome"]) {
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

it("brings a running event's guests up to date, with what they voted and asked", () => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const before = openDatabase(folder, []);
  before.exec(
    "CREATE TABLE roomEntries (roomId TEXT, map TEXT, id TEXT NOT NULL, item TEXT, UNIQUE (roomId, map, id))",
  );
  const add = before.prepare("INSERT INTO roomEntries VALUES ('100', ?, ?, ?)");
  const person = { record: { id: "bo000000", isTriviaHost: true }, identity: { secretHash: "hash" } };
  add.run("people", "here bo000000", JSON.stringify(person));
  for (const voter of ["bo000000", "ana@vimo.test"]) add.run("pollVotes", voter, "{}");
  for (const askedBy of ["bo000000", "ana@vimo.test"])
    add.run("questions", `of ${askedBy}`, JSON.stringify({ askedBy }));
  add.run("questions", "damaged", "{");
  before.close();

  const database = openDatabase(folder);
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
