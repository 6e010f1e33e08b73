// Recordings while they are written: a page hands over chunks, the file is finished, saved or thrown away.
import { randomUUID } from "node:crypto";
import { mkdir, open, rename, rm, stat, statfs, type FileHandle } from "node:fs/promises";
import { basename, dirname, extname, join } from "node:path";
import type { FinishedRecording, RecordingStart } from "../protocol/bridge.ts";
import { formatDurationLabel } from "../protocol/recording-name.ts";
import type { BridgeHandlers } from "./bridge.ts";
import type { Log } from "./log.ts";
import { publicRecording } from "./recordings-library.ts";
import { cleanExtension, cleanFileName, dayFolderName, freePath } from "./services/recording-names.ts";
import type { RecordingEntry, RecordingsStore } from "./services/recordings-store.ts";
import { makeSeekable, makeThumbnail, readDuration } from "./services/webm-seekable.ts";
import type { AppWindow } from "./webshell/web-shell.ts";

interface Session {
  window: AppWindow;
  recordingId: string;
  path: string;
  file: FileHandle;
  /** The last write, as chunks go to the disk one after the other. */
  writing: Promise<unknown>;
  flushedAt: number;
  isClosed: boolean;
  finishing?: Promise<FinishedRecording | null>;
}

/** Milliseconds of a recording that a loss of power may cost. */
const flushInterval = 1000;

export class RecordingFiles {
  readonly #folder: string;
  readonly #store: () => Promise<RecordingsStore>;
  readonly #log: Log;
  readonly #sessions = new Map<string, Session>();
  readonly #repairing = new Set<string>();

  constructor(folder: string, store: () => Promise<RecordingsStore>, log: Log) {
    this.#folder = folder;
    this.#store = store;
    this.#log = log;
  }

  readonly calls = {
    startRecordingFile: (window, recording) => this.#start(window, recording),
    writeRecordingChunk: (window, sessionId, bytes) => this.#write(window, sessionId, bytes),
    finishRecordingFile: async (window, sessionId) => {
      const session = this.#sessionOf(window, sessionId);
      return session ? this.#finishOnce(sessionId, session) : null;
    },
    discardRecordingFile: async (window, sessionId) => {
      const session = this.#sessionOf(window, sessionId);
      if (!session || session.finishing) return null;
      this.#sessions.delete(sessionId);
      await close(session);
      await this.#forget(session);
      return null;
    },
  } satisfies Partial<BridgeHandlers>;

  get isWriting() {
    return this.#sessions.size + this.#repairing.size > 0;
  }

  isWritingEntry(recordingId: string) {
    return (
      this.#repairing.has(recordingId) || this.#sessions.values().some((session) => session.recordingId === recordingId)
    );
  }

  isBusy(window: AppWindow) {
    return this.#sessions
      .values()
      .some((session) => session.window === window && (session.finishing || !session.isClosed));
  }

  /** Saves what a page left open, or leaves that to the next start if the program quits. */
  async release(window: AppWindow, quitting: boolean) {
    // A list of its own, as the next page may begin a recording while this one is being saved.
    for (const [id, session] of [...this.#sessions]) {
      if (session.window !== window || session.isClosed || session.finishing) continue;
      await (quitting ? close(session) : this.#finishOnce(id, session)).catch((error: unknown) =>
        this.#log.error("A recording could not be saved:", session.recordingId, error),
      );
    }
  }

  /** Finishes recordings that a crash or a loss of power cut off, or for which the disk had no room. */
  async repair() {
    const store = await this.#store();
    const isWaiting = ({ id, status, isUnfinished }: RecordingEntry) =>
      (status === "recording" || (status === "ready" && isUnfinished)) && !this.isWritingEntry(id);
    const waiting = store.entries.filter(isWaiting);
    for (const { id } of waiting) this.#repairing.add(id);
    for (const entry of waiting) {
      try {
        const stats = await stat(entry.filePath).catch(() => null);
        if (!stats) continue; // on a missing disk, or moved, and the user can show where
        if (entry.status === "ready") {
          if (!(await this.#finishFile(entry.filePath))) continue;
          const durationMs = (await readDuration(entry.filePath)) || entry.durationMs;
          const { size: sizeBytes } = await stat(entry.filePath);
          await store.update(entry.id, { isUnfinished: false, durationMs, sizeBytes });
        } else if (stats.size) await this.#complete(entry, stats.mtimeMs);
        else await this.#forget({ recordingId: entry.id, path: entry.filePath });
        this.#log.info("Finished a recording:", entry.id);
      } catch (error) {
        this.#log.error("A recording could not be repaired:", entry.id, error);
      } finally {
        this.#repairing.delete(entry.id);
      }
    }
  }

  async #start(window: AppWindow, { fileName, extension, userId, eventId, eventName, mode }: Required<RecordingStart>) {
    const store = await this.#store();
    const startedAt = Date.now();
    const folder = join(this.#folder, dayFolderName(new Date(startedAt)));
    await mkdir(folder, { recursive: true, mode: 0o700 }); // many home folders are open to everybody who uses the computer
    const { path, file } = await openNew(folder, cleanFileName(fileName), cleanExtension(extension));
    const recordingId = randomUUID();
    const sessionId = randomUUID();
    const writing = Promise.resolve();
    const session = { window, recordingId, path, file, writing, flushedAt: startedAt, isClosed: false };
    this.#sessions.set(sessionId, session);
    const entry: RecordingEntry = {
      id: recordingId,
      userId: String(userId),
      eventId: String(eventId),
      title: String(eventName).trim() || "Vimo meeting",
      mode: mode === "webinar" ? "webinar" : "meeting",
      status: "recording",
      filePath: path,
      startedAt,
      endedAt: null,
      durationMs: 0,
      sizeBytes: 0,
      transcriptLines: 0,
      hasThumbnail: false,
      isUnfinished: false,
      isImported: false,
    };
    try {
      await store.add(entry);
    } catch (error) {
      this.#sessions.delete(sessionId);
      await close(session);
      await rm(path, { force: true });
      throw error;
    }
    const { bavail, bsize } = await statfs(folder);
    return { sessionId, filePath: path, recordingId, freeBytes: bavail * bsize };
  }

  async #write(window: AppWindow, sessionId: string, bytes: Uint8Array) {
    const session = this.#sessionOf(window, sessionId);
    if (!session) throw new Error("Recording session was not found.");
    if (session.isClosed) return false;
    const written = session.writing.then(() => append(session.file, bytes));
    session.writing = written.catch(() => {});
    await written;
    const now = Date.now();
    if (now - session.flushedAt >= flushInterval && !session.isClosed) {
      session.flushedAt = now;
      session.file.datasync().catch(() => {});
    }
    return true;
  }

  #sessionOf(window: AppWindow, sessionId: string) {
    const session = this.#sessions.get(sessionId);
    return session?.window === window ? session : undefined;
  }

  #finishOnce(sessionId: string, session: Session) {
    session.finishing ??= this.#finish(sessionId, session);
    return session.finishing;
  }

  /** Finishes a recording. If that fails its entry stays interrupted, and the next start repairs it. */
  async #finish(sessionId: string, session: Session) {
    try {
      const store = await this.#store();
      await close(session);
      if (!(await stat(session.path)).size) {
        await this.#forget(session);
        return null;
      }
      const entry = await this.#complete(store.find(session.recordingId), Date.now());
      return { filePath: entry.filePath, recording: await publicRecording(entry, false) };
    } finally {
      this.#sessions.delete(sessionId);
    }
  }

  /** Makes a file that players know, and resolves with whether that worked. Our own does without, as on a full disk. */
  async #finishFile(path: string) {
    try {
      await makeSeekable(path);
      return true;
    } catch (error) {
      this.#log.warn("A recording stays as it came:", error);
      return false;
    }
  }

  async #complete(entry: RecordingEntry, endedAt: number) {
    const store = await this.#store();
    const isUnfinished = !(await this.#finishFile(entry.filePath));
    const measured = await readDuration(entry.filePath);
    const filePath = measured ? await addDuration(entry.filePath, measured) : entry.filePath;
    const durationMs = measured || Math.max(0, Math.round(endedAt - entry.startedAt));
    const { size } = await stat(filePath);
    const times = { endedAt: Math.round(endedAt), durationMs };
    const change = { status: "ready", filePath, ...times, sizeBytes: size, isUnfinished } as const;
    const ready = await store.update(entry.id, change).catch(async (error: unknown) => {
      await rename(filePath, entry.filePath); // where the library goes on looking for it
      throw error;
    });
    makeThumbnail(filePath, durationMs)
      .then((jpeg) => store.saveThumbnail(entry.id, jpeg))
      .catch((error: unknown) => this.#log.warn("No picture for a recording:", error));
    return ready;
  }

  async #forget({ recordingId, path }: Pick<Session, "recordingId" | "path">) {
    await rm(path, { force: true });
    await (await this.#store()).remove(recordingId);
  }
}

/** Opens a new file under a free name, as two windows may begin recordings of the same name at once. */
async function openNew(folder: string, name: string, extension: string): Promise<{ path: string; file: FileHandle }> {
  const path = freePath(folder, name, extension);
  try {
    return { path, file: await open(path, "ax") };
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    return openNew(folder, name, extension);
  }
}

/** Appends bytes as a whole or not at all, as the library needs a full disk's last room to note the recording. */
async function append(file: FileHandle, bytes: Uint8Array) {
  const { size } = await file.stat();
  await file.appendFile(bytes).catch(async (error: unknown) => {
    await file.truncate(size);
    throw error;
  });
}

async function close(session: Session) {
  session.isClosed = true;
  await session.writing;
  await session.file.sync().catch(() => {});
  await session.file.close();
}

async function addDuration(path: string, durationMs: number) {
  const extension = extname(path);
  const name = `${basename(path, extension)} (${formatDurationLabel(durationMs)})`;
  const target = freePath(dirname(path), name, extension.slice(1));
  return rename(path, target).then(
    () => target,
    () => path,
  );
}
