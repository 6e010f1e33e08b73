/*
 * Works on real files in a temporary folder and opens the library a second time to see what was
 * truly stored. Both openings share the folder with the keystore's note, which leads them to the
 * same key.
 */
import { appendFileSync, mkdtempDisposableSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { Keystore } from "./keystore.ts";
import { RecordingsStore, type RecordingEntry } from "./recordings-store.ts";

const entry: RecordingEntry = {
  id: "one",
  userId: "7",
  eventId: "9",
  title: "Board meeting",
  mode: "meeting",
  status: "ready",
  filePath: "/videos/one.webm",
  startedAt: 1,
  endedAt: 2,
  durationMs: 1,
  sizeBytes: 5,
  transcriptLines: 0,
  hasThumbnail: false,
  isUnfinished: false,
  isImported: false,
};
const line = (t: number, text: string) => ({ t, at: t, speaker: "Ana", text, groupId: "", groupName: "" });

const newFolder = () => mkdtempDisposableSync(join(tmpdir(), "vimo-store-"));
const open = (folder: string) => RecordingsStore.open(join(folder, "recordings"), new Keystore(folder));

it("keeps recordings, pictures and transcripts unreadable for others, and survives a torn write", async () => {
  using folder = newFolder();
  const store = await open(folder.path);
  await store.add(entry);
  await store.appendTranscript("one", [line(2000, "second words")]);
  // A write cut off midway. The next append starts with a line break, so it stays whole, and
  // reading skips the torn line because it can't be decrypted.
  appendFileSync(join(folder.path, "recordings/transcripts/one"), "\nhalf a li");
  // Appended last but with the smaller t, to show that reading sorts by time.
  await store.appendTranscript("one", [line(1000, "first words")]);
  await store.saveThumbnail("one", Buffer.from("picture"));

  const again = await open(folder.path);
  expect(again.find("one")).toEqual({ ...entry, transcriptLines: 2, hasThumbnail: true });
  expect((await again.transcript("one")).map(({ text }) => text)).toEqual(["first words", "second words"]);
  expect((await again.thumbnail("one")).toString()).toBe("picture");
  const files = readdirSync(folder.path, { recursive: true, withFileTypes: true }).filter((file) => file.isFile());
  // Latin-1 turns each byte into one character, so encrypted files can be searched like text.
  const stored = files.map((file) => readFileSync(join(file.parentPath, file.name), "latin1")).join("\n");
  expect(stored).not.toMatch(/Board meeting|words|picture/);
});

it("lists what it understands of a newer version's library, and keeps the rest for that", async () => {
  using folder = newFolder();
  // The cast is needed as "holiday" is no known mode. Adding doesn't check entries; only reading
  // the index does.
  const newer = { ...entry, id: "two", mode: "holiday" } as unknown as RecordingEntry;
  const store = await open(folder.path);
  await store.add(entry);
  await store.add(newer);
  const older = await open(folder.path);
  expect(older.entries).toEqual([entry]);
  // Any change rewrites the whole index, so this would lose the unknown entry if it weren't
  // written along.
  await older.update("one", { title: "Tea" });
  expect((await open(folder.path)).unknown).toEqual([newer]);
});

it("keeps an unreadable index aside and begins a new one", async () => {
  using folder = newFolder();
  await (await open(folder.path)).add(entry);
  // Too short to hold even a nonce, so decrypting throws and the file is renamed. The library's
  // key is untouched.
  writeFileSync(join(folder.path, "recordings/index"), "nonsense");
  expect(await open(folder.path)).toMatchObject({ entries: [], isLost: true });
  expect(readdirSync(join(folder.path, "recordings")).some((name) => name.startsWith("index.unreadable"))).toBe(true);
});
