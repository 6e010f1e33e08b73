// The library of recordings: an index, transcripts and pictures, all encrypted. The videos lie in the user's folder.
import { randomBytes } from "node:crypto";
import { appendFile, mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import * as v from "valibot";
import { transcriptLine, type TranscriptLine } from "../../protocol/bridge.ts";
import { decrypt, encrypt, ForeignSeal, type Keystore, readIfThere } from "./keystore.ts";

const recordingEntry = v.object({
  id: v.string(),
  userId: v.string(),
  eventId: v.string(),
  title: v.string(),
  mode: v.picklist(["meeting", "webinar"]),
  /** "removed" means that the video stayed on disk and isn't listed again. */
  status: v.picklist(["recording", "ready", "removed"]),
  filePath: v.string(),
  startedAt: v.number(),
  endedAt: v.nullable(v.number()),
  durationMs: v.number(),
  sizeBytes: v.number(),
  transcriptLines: v.number(),
  hasThumbnail: v.boolean(),
  /** Whether its file is still as it came from the page, as there was no room on the disk for a second copy. */
  isUnfinished: v.optional(v.boolean(), false),
  /** Whether it was found in the recordings folder, not recorded by this program. */
  isImported: v.optional(v.boolean(), false),
});
export interface RecordingEntry extends v.InferOutput<typeof recordingEntry> {}

interface Index {
  entries: RecordingEntry[];
  /** Entries of a newer version of the app, which will want them back. */
  unknown: unknown[];
  /** Whether there was an index that can't be read. */
  isLost: boolean;
}

export class RecordingsStore {
  readonly #folder: string;
  readonly #key: Buffer;
  readonly #entries: Map<string, RecordingEntry>;
  readonly unknown: readonly unknown[];
  /** Whether the library had to begin anew. */
  readonly isLost: boolean;
  #saving = Promise.resolve();

  constructor(folder: string, key: Buffer, { entries, unknown, isLost }: Index) {
    this.#folder = folder;
    this.#key = key;
    this.#entries = new Map(entries.map((entry) => [entry.id, entry]));
    this.unknown = unknown;
    this.isLost = isLost;
  }

  static async open(folder: string, keystore: Keystore) {
    await mkdir(join(folder, "transcripts"), { recursive: true, mode: 0o700 });
    await mkdir(join(folder, "thumbnails"), { recursive: true, mode: 0o700 });
    const key = await openKey(join(folder, "key"), keystore);
    return new RecordingsStore(folder, key, await readIndex(join(folder, "index"), key));
  }

  get entries() {
    return [...this.#entries.values()];
  }

  get(id: string) {
    return this.#entries.get(id);
  }

  /** The entry. Throws an error for the user if there is none. */
  find(id: string) {
    const entry = this.#entries.get(id);
    if (!entry || entry.status === "removed") throw new Error("Recording not found.");
    return entry;
  }

  async add(entry: RecordingEntry) {
    await this.#put(entry.id, entry);
  }

  async update(id: string, change: Partial<RecordingEntry>) {
    const entry = { ...this.find(id), ...change };
    await this.#put(id, entry);
    return entry;
  }

  async remove(id: string) {
    await this.removeFiles(id);
    if (this.#entries.has(id)) await this.#put(id, undefined);
  }

  async removeFiles(id: string) {
    await rm(this.#path("transcripts", id), { force: true });
    await rm(this.#path("thumbnails", id), { force: true });
  }

  /** Adds lines to a transcript. Each append is sealed on its own, so that a torn one costs only itself. */
  async appendTranscript(id: string, lines: TranscriptLine[]) {
    const sealed = encrypt(this.#key, JSON.stringify(lines)).toString("base64");
    await appendFile(this.#path("transcripts", id), `\n${sealed}`);
    await this.update(id, { transcriptLines: this.find(id).transcriptLines + lines.length });
  }

  async transcript(id: string) {
    const text = await readFile(this.#path("transcripts", id), "utf8").catch(() => "");
    const lines = text.split("\n").flatMap((sealed) => {
      try {
        return sealed ? v.parse(v.array(transcriptLine), this.#open(Buffer.from(sealed, "base64"))) : [];
      } catch {
        return [];
      }
    });
    return lines.sort((one, other) => one.t - other.t);
  }

  async saveThumbnail(id: string, jpeg: Buffer) {
    await writeFile(this.#path("thumbnails", id), encrypt(this.#key, jpeg));
    await this.update(id, { hasThumbnail: true });
  }

  async thumbnail(id: string) {
    return decrypt(this.#key, await readFile(this.#path("thumbnails", id)));
  }

  #path(kind: "transcripts" | "thumbnails", id: string) {
    if (!this.#entries.has(id)) throw new Error("Recording not found.");
    return join(this.#folder, kind, id);
  }

  #open(sealed: Buffer): unknown {
    return JSON.parse(decrypt(this.#key, sealed).toString());
  }

  /** Changes an entry, or leaves it as it was if that can't be stored, as on a full disk. */
  async #put(id: string, entry: RecordingEntry | undefined) {
    const before = this.#entries.get(id);
    const set = (to: RecordingEntry | undefined) => (to ? this.#entries.set(id, to) : this.#entries.delete(id));
    set(entry);
    try {
      await this.#save();
    } catch (error) {
      if (this.#entries.get(id) === entry) set(before);
      throw error;
    }
  }

  /** Writes the index as a whole, one write at a time, so that a crash leaves the old one or the new one. */
  #save() {
    const saved = this.#saving.then(async () => {
      const path = join(this.#folder, "index");
      await writeFile(`${path}.new`, encrypt(this.#key, JSON.stringify([...this.entries, ...this.unknown])), {
        flush: true,
      });
      await rename(`${path}.new`, path);
    });
    this.#saving = saved.catch(() => {});
    return saved;
  }
}

async function openKey(path: string, keystore: Keystore) {
  const sealed = await readIfThere(path);
  try {
    if (sealed?.length) return Buffer.from(await keystore.unseal(String(sealed)), "base64");
  } catch (error) {
    if (!(error instanceof ForeignSeal)) throw error;
  }
  const key = randomBytes(32);
  await writeFile(path, await keystore.seal(key.toString("base64")), { mode: 0o600, flush: true });
  return key;
}

/** Reads the index. One that can't be read is kept aside, and the videos are found again in their folder. */
async function readIndex(path: string, key: Buffer): Promise<Index> {
  const read: Index = { entries: [], unknown: [], isLost: false };
  const sealed = await readIfThere(path);
  if (!sealed) return read;
  try {
    for (const stored of v.parse(v.array(v.unknown()), JSON.parse(decrypt(key, sealed).toString()))) {
      const entry = v.safeParse(recordingEntry, stored);
      if (entry.success) read.entries.push(entry.output);
      else read.unknown.push(stored);
    }
  } catch {
    await rename(path, `${path}.unreadable-${Date.now()}`);
    read.isLost = true;
  }
  return read;
}
