// The user's recordings: what they can see, rename, delete and find again.
import { randomUUID } from "node:crypto";
import { readdir, rename, rm, stat } from "node:fs/promises";
import { basename, dirname, extname, join, sep } from "node:path";
import type { PublicRecording, TranscriptLine } from "../protocol/bridge.ts";
import { readFileName } from "../protocol/recording-name.ts";
import type { BridgeHandlers } from "./bridge.ts";
import { showInFolder } from "./desktop.ts";
import type { Log } from "./log.ts";
import { freePath, recordingFileName } from "./services/recording-names.ts";
import type { RecordingEntry, RecordingsStore } from "./services/recordings-store.ts";
import { makeThumbnail, readDuration } from "./services/webm-seekable.ts";
import type { WebShell } from "./webshell/web-shell.ts";

/**
 * Lower case and without the dot, as findVideos compares them with the extension after slice(1)
 * and toLowerCase(). The file picker gets the same list.
 */
const videoExtensions = ["webm", "mp4", "mkv"];
const openElsewhere = "The video is open in another app. Close it and try again.";

/**
 * What the library needs to know of the recordings being written, so that it doesn't rename,
 * delete or import a file that is still changing.
 */
interface Writers {
  readonly isWriting: boolean;
  isWritingEntry(recordingId: string): boolean;
}

export class RecordingsLibrary {
  readonly #folder: string;
  readonly #store: () => Promise<RecordingsStore>;
  readonly #writers: Writers;
  readonly #shell: Pick<WebShell, "pickFile">;
  readonly #log: Log;
  /**
   * Ids whose picture was tried in this run of the program, whether it worked or not. A video that
   * yields no picture is thus not read again at every listing.
   */
  readonly #picturesTried = new Set<string>();
  /**
   * The scan that is going on, if any, shared by listings that overlap.
   */
  #importing: Promise<void> | undefined;

  constructor(
    folder: string,
    store: () => Promise<RecordingsStore>,
    writers: Writers,
    shell: Pick<WebShell, "pickFile">,
    log: Log,
  ) {
    this.#folder = folder;
    this.#store = store;
    this.#writers = writers;
    this.#shell = shell;
    this.#log = log;
  }

  readonly calls = {
    listRecordings: async () => {
      const store = await this.#store();
      // A listing that comes during a scan waits for that one and starts none of its own. A scan
      // that fails is only logged, so the user still gets the entries the store has.
      this.#importing ??= this.#import(store)
        .catch((error: unknown) => this.#log.error("Looking for recordings:", error))
        .finally(() => (this.#importing = undefined));
      await this.#importing;
      // The filter also makes a new array, so the sort below, which works in place, leaves the
      // store's own order alone.
      const listed = store.entries.filter(({ status }) => status !== "removed");
      return Promise.all(listed.sort((one, other) => other.startedAt - one.startedAt).map(this.#publish));
    },
    getRecordingTranscript: async (_, id) => {
      const store = await this.#store();
      return store.transcript(store.find(id).id);
    },
    appendRecordingTranscript: async (_, id, given) => {
      const store = await this.#store();
      store.find(id);
      // Lines without text after trimming are dropped. If none are left, nothing is written and
      // the page still gets true.
      const lines = given.map(cleanLine).filter(({ text }) => text);
      if (lines.length) await store.appendTranscript(id, lines);
      return true;
    },
    // Spreading splits the title into code points, so the cut at 120 can't halve an emoji. The
    // second trim takes away a space that the cut may have left at the end.
    renameRecording: async (_, id, given) => this.#rename(id, [...given.trim()].slice(0, 120).join("").trim()),
    deleteRecording: async (_, id, deleteFile) => {
      const store = await this.#store();
      const entry = store.find(id);
      if (this.#writers.isWritingEntry(id)) throw new Error("This recording is still in progress.");
      if (deleteFile) await rm(entry.filePath, { force: true }).catch(explainFileError);
      // If the user keeps the file, its entry stays as "removed": the next scan then knows the
      // path and doesn't list the video again. The entry goes altogether once the file is deleted
      // or was already missing.
      if (!deleteFile && (await exists(entry.filePath))) {
        await store.update(id, { status: "removed", transcriptLines: 0, hasThumbnail: false });
        await store.removeFiles(id);
      } else await store.remove(id);
      return true;
    },
    revealRecording: async (_, id) => {
      await showInFolder((await this.#store()).find(id).filePath);
      return true;
    },
    locateRecording: async (window, id) => {
      const store = await this.#store();
      const { sizeBytes } = store.find(id);
      const filePath = await this.#shell.pickFile(window, videoExtensions);
      if (!filePath) return null;
      if (!(await exists(filePath))) throw new Error("File not found.");
      // The file may vanish between the check above and this call, and then the old size stays.
      const size = await stat(filePath).then(
        (stats) => stats.size,
        () => sizeBytes,
      );
      // From now on the entry counts as one of ours. As an imported one, the next scan would drop
      // it if the user picked a file outside the recordings folder.
      return this.#publish(await store.update(id, { filePath, sizeBytes: size, isImported: false }));
    },
  } satisfies Partial<BridgeHandlers>;

  /**
   * An arrow function in a field, as listRecordings hands it to map without its object.
   */
  readonly #publish = (entry: RecordingEntry) => publicRecording(entry, this.#writers.isWritingEntry(entry.id));

  async #rename(id: string, title: string) {
    const store = await this.#store();
    const entry = store.find(id);
    if (!title) throw new Error("Name cannot be empty.");
    if (this.#writers.isWritingEntry(id))
      throw new Error("This recording is still being saved. Try again in a moment.");
    // With the file missing, as on a disk that isn't connected, only the title changes. Otherwise
    // the file is renamed first, so a file that is in use leaves the entry as it was.
    let { filePath } = entry;
    if (await exists(filePath)) {
      const name = recordingFileName(title, entry.startedAt, entry.durationMs);
      const options = { first: 2, current: filePath };
      const target = freePath(dirname(filePath), name, extname(filePath).slice(1), options);
      await rename(filePath, target).catch(explainFileError);
      filePath = target;
    }
    return this.#publish(await store.update(id, { title, filePath }));
  }

  /**
   * Adds videos that lie in the recordings folder. Added ones are forgotten if they lie outside of it or are a
   * recording of ours, such as one that was renamed elsewhere and found again, or that an older version of the app
   * didn't know.
   */
  async #import(store: RecordingsStore) {
    // A recording that is being finished gets its new file name shortly before its entry does. A
    // scan in between would take the file for an unknown video.
    if (this.#writers.isWriting) return;
    // Reads the entries anew at each call, removed ones included, as they change while the scan
    // runs.
    const isKnown = (path: string) => store.entries.some(({ filePath }) => filePath === path);
    for (const path of await findVideos(this.#folder)) {
      if (isKnown(path)) continue;
      const stats = await stat(path);
      const entry = stats.size ? await describe(path, stats) : null;
      // Reading the file takes a while, in which it may have become a recording of ours or got its new name.
      if (entry && !isKnown(path)) await store.add(entry);
    }
    // Paths of the entries that weren't imported. An imported entry with the same path is a double
    // and goes below.
    const own = new Set(store.entries.flatMap(({ isImported, filePath }) => (isImported ? [] : filePath)));
    // The separator matters: without it, a file in "videos-old" would count as lying in "videos".
    for (const { id, isImported, filePath } of store.entries)
      if (isImported && (own.has(filePath) || !filePath.startsWith(this.#folder + sep))) await store.remove(id);
    // Not awaited, so the list appears before its pictures are made.
    void this.#addPictures(store);
  }

  /** Makes pictures one after the other, as a folder may hold hundreds of videos. */
  async #addPictures(store: RecordingsStore) {
    const isWaiting = ({ id, status, hasThumbnail }: RecordingEntry) =>
      status === "ready" && !hasThumbnail && !this.#picturesTried.has(id);
    const waiting = store.entries.filter(isWaiting);
    // All are marked before the first picture is begun, so a listing that comes meanwhile doesn't
    // make the same ones again.
    for (const { id } of waiting) this.#picturesTried.add(id);
    for (const { id, filePath, durationMs } of waiting)
      await makeThumbnail(filePath, durationMs)
        .then((jpeg) => store.saveThumbnail(id, jpeg))
        .catch(() => {});
  }
}

/**
 * Turns a stored entry into what pages get to see, and looks at the disk for whether the file is
 * there. A missing file is no error.
 */
export async function publicRecording(entry: RecordingEntry, isWritten: boolean): Promise<PublicRecording> {
  const stats = await stat(entry.filePath).catch(() => null);
  // The store says "recording" until a recording is finished. If nobody writes it any more, it was
  // cut off, and as its stored size is still 0, the size of the file is shown instead.
  const isInterrupted = entry.status === "recording" && !isWritten;
  return {
    id: entry.id,
    eventId: entry.eventId,
    title: entry.title,
    mode: entry.mode,
    fileName: basename(entry.filePath),
    status: isInterrupted ? "interrupted" : entry.status === "recording" ? "recording" : "ready",
    fileExists: stats !== null,
    startedAt: entry.startedAt,
    endedAt: entry.endedAt,
    durationMs: entry.durationMs,
    sizeBytes: entry.sizeBytes || (isInterrupted ? (stats?.size ?? 0) : 0),
    hasTranscript: entry.transcriptLines > 0,
    transcriptLines: entry.transcriptLines,
    videoUrl: `vimo-media://recording/${entry.id}`,
    thumbnailUrl: entry.hasThumbnail ? `vimo-media://thumbnail/${entry.id}?v=${entry.endedAt ?? 0}` : "",
  };
}

/**
 * Brings a line from a page into shape, whatever its fields hold. For t, "12.6" becomes 13, while
 * -5 and "abc" become 0.
 */
function cleanLine(line: Record<string, unknown>): TranscriptLine {
  // Objects, null and missing values become empty text rather than words like "undefined".
  const text = (value: unknown) => (typeof value === "string" || typeof value === "number" ? String(value) : "");
  return {
    t: Math.max(0, Math.round(Number(line.t)) || 0),
    at: typeof line.at === "number" && Number.isFinite(line.at) ? line.at : Date.now(),
    speaker: text(line.speaker).slice(0, 200),
    text: text(line.text).trim(),
    groupId: text(line.groupId),
    groupName: text(line.groupName).slice(0, 200),
  };
}

/** Videos in the folder and in the folders directly inside it. */
async function findVideos(folder: string) {
  // A folder that is missing or can't be read counts as empty.
  const list = (path: string) => readdir(path, { withFileTypes: true }).catch(() => []);
  const top = await list(folder);
  const inner = await Promise.all(top.filter((item) => item.isDirectory()).map(({ name }) => list(join(folder, name))));
  return [...top, ...inner.flat()]
    .filter((item) => item.isFile() && videoExtensions.includes(extname(item.name).slice(1).toLowerCase()))
    .map((item) => join(item.parentPath, item.name));
}

/**
 * Makes an entry for a video that the store doesn't know. What the file name tells comes first,
 * and the file's own data fill the gaps.
 */
async function describe(path: string, { size, mtimeMs }: { size: number; mtimeMs: number }): Promise<RecordingEntry> {
  const told = readFileName(basename(path));
  const title = told?.title ?? basename(path, extname(path));
  // A duration of 0 in the name counts as none, and the file is read.
  const durationMs = told?.durationMs || (await readDuration(path)); // reading hundreds of files takes a minute
  const startedAt = told?.startedAt ?? Math.round(mtimeMs);
  return {
    id: randomUUID(),
    userId: "",
    eventId: "",
    title,
    mode: /webinar/i.test(title) ? "webinar" : "meeting",
    status: "ready",
    filePath: path,
    startedAt,
    endedAt: startedAt + durationMs,
    durationMs,
    sizeBytes: size,
    transcriptLines: 0,
    hasThumbnail: false,
    isUnfinished: false,
    isImported: true,
  };
}

/**
 * Any failure of stat counts as missing, also a folder that may not be read.
 */
const exists = (path: string) =>
  stat(path).then(
    () => true,
    () => false,
  );

/**
 * Always throws, hence never: a catch with it leaves the type of the awaited value as it was.
 * Errors with other codes pass unchanged.
 */
function explainFileError(error: NodeJS.ErrnoException): never {
  const isInUse = ["EBUSY", "EPERM", "EACCES", "ETXTBSY"].includes(error.code ?? "");
  throw isInUse ? new Error(openElsewhere) : error;
}
