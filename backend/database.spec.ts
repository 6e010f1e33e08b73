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
