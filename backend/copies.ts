import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statfsSync, statSync } from "node:fs";
import { join } from "node:path";
import { backup, DatabaseSync } from "node:sqlite";
import { contained } from "./listeners.ts";

type Kind = "before-update" | "night";

/** How many copies of each kind are kept. */
const mostCopies = 2;
const lookEvery = 10 * 60_000;
/** The hour in which the nightly copy is made, when least is going on. */
const nightly = 3;

export const databaseFile = "vimo.sqlite";
const copiesIn = (dataFolder: string) => join(dataFolder, "copies");

/** Copies the database before an update changes anything. Throws where there is no room: then nothing is changed. */
export function copyBeforeUpdate(database: DatabaseSync, dataFolder: string) {
  expectRoom(dataFolder);
  const { draft, keep } = newCopy(dataFolder, "before-update");
  database.prepare("VACUUM INTO ?").run(draft);
  keep();
}

/** Copies the database each night, or when the machine is on again. Returns a function that ends this. */
export function copyEachNight(dataFolder: string) {
  let tried = 0;
  const look = () => {
    const night = lastNight();
    if (tried === night || newest(dataFolder) >= night) return;
    tried = night;
    void contained("Copying the database", () => copyNow(dataFolder));
  };
  const timer = setInterval(look, lookEvery).unref();
  return () => clearInterval(timer);
}

/** Copies the database over a connection of its own, in one step, as others write meanwhile. */
export async function copyNow(dataFolder: string) {
  expectRoom(dataFolder);
  const { draft, keep } = newCopy(dataFolder, "night");
  const source = new DatabaseSync(join(dataFolder, databaseFile), { readOnly: true });
  try {
    await backup(source, draft, { rate: 1e9 });
    keep();
  } finally {
    source.close();
    rmSync(draft, { force: true }); // half a copy
  }
}

/** Refuses a copy that would fill the disk, as nobody can do anything then. */
function expectRoom(dataFolder: string) {
  const { bavail, bsize } = statfsSync(dataFolder);
  const file = join(dataFolder, databaseFile);
  const sizes = [file, `${file}-wal`].map((part) => statSync(part, { throwIfNoEntry: false })?.size ?? 0);
  if (bavail * bsize < 2 * sizes.reduce((sum, size) => sum + size))
    throw new Error("There is no room on the disk for a copy");
}

function newCopy(dataFolder: string, kind: Kind) {
  const folder = copiesIn(dataFolder);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const draft = join(folder, `${kind}.new`);
  rmSync(draft, { force: true }); // of a copy that was cut off
  const time = new Date().toISOString().replace(/[:.]/g, "-");
  const keep = () => {
    renameSync(draft, join(folder, `${kind}-${time}.sqlite`));
    const old = copiesOf(dataFolder, kind).slice(0, -mostCopies);
    for (const name of old) rmSync(join(folder, name));
  };
  return { draft, keep };
}

/** The copies of a kind, the oldest first. */
function copiesOf(dataFolder: string, kind: Kind) {
  const folder = copiesIn(dataFolder);
  const names = existsSync(folder) ? readdirSync(folder) : [];
  return names.filter((name) => name.startsWith(kind) && name.endsWith(".sqlite")).sort();
}

function newest(dataFolder: string) {
  const name = copiesOf(dataFolder, "night").at(-1);
  return name ? statSync(join(copiesIn(dataFolder), name)).mtimeMs : 0;
}

function lastNight() {
  const night = new Date();
  if (night.getHours() < nightly) night.setDate(night.getDate() - 1);
  return night.setHours(nightly, 0, 0, 0);
}
