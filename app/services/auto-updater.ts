// Updates: looks at the release manifest, downloads a newer version and installs it when the program has quit.
import { createHash, verify } from "node:crypto";
import { createReadStream, createWriteStream, existsSync, readdirSync, renameSync, statSync } from "node:fs";
import { mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { Readable, Transform } from "node:stream";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import type { ReadableStream } from "node:stream/web";
import * as v from "valibot";
import type { UpdateState } from "../../protocol/bridge.ts";
import type { BridgeHandlers } from "../bridge.ts";
import { runProgram } from "../run-program.ts";

const release = v.object({
  version: v.pipe(v.string(), v.regex(/^\d+\.\d+\.\d+$/)),
  /** Archive of the program's folder, beside the manifest. */
  file: v.pipe(v.string(), v.regex(/^[\w.-]+\.tar\.gz$/)),
  size: v.number(),
  sha256: v.string(),
  notes: v.optional(v.string(), ""),
});
type Release = v.InferOutput<typeof release>;

export interface UpdateSettings {
  version: string;
  /** Folder or address with `release.json`, its signature `release.json.sig` and the archive. */
  releases: string;
  /** Public key (PEM) that belongs to the signature. */
  releaseKey: string;
  /** Folder for the downloaded archive. */
  downloadFolder: string;
  /** The program's folder, which an update replaces. */
  programFolder: string;
}

/** Most bytes of a manifest, which holds a few lines. */
const longestText = 1e6;
/** Milliseconds to wait for the manifest. */
const longestCheck = 30_000;

const nothing: UpdateState = { status: "idle", version: "", notes: "", totalBytes: 0, receivedBytes: 0, error: "" };
const reportInterval = 250;

export class AutoUpdater {
  readonly #settings: UpdateSettings;
  readonly #changed: (state: UpdateState) => void;
  #state: UpdateState;
  #release: Release | undefined;

  constructor(settings: UpdateSettings, changed: (state: UpdateState) => void) {
    this.#settings = settings;
    this.#changed = changed;
    const isSupported = settings.releases && settings.releaseKey;
    this.#state = { ...nothing, status: isSupported ? "idle" : "unsupported" };
  }

  readonly calls = {
    getUpdateState: () => this.#state,
    checkForUpdates: () => this.check(),
    downloadUpdate: () => this.download(),
  } satisfies Partial<BridgeHandlers>;

  get isReady() {
    return this.#state.status === "ready";
  }

  /** Looks for an update. One that couldn't be installed is offered again only if the user asks. */
  async check({ isAsked = true } = {}) {
    if (["unsupported", "checking", "downloading", "ready"].includes(this.#state.status)) return this.#state;
    this.#set({ ...nothing, status: "checking" });
    try {
      const found = await this.#readManifest();
      const isOffered = isAsked || found.version !== (await this.#versionThatFailed());
      if (!isOffered || !isNewer(found.version, this.#settings.version))
        return this.#set({ ...nothing, status: "none" });
      this.#release = found;
      const { version, notes, size } = found;
      return this.#set({ ...nothing, status: "available", version, notes, totalBytes: size });
    } catch (error) {
      return this.#fail("Vimo could not look for updates.", error);
    }
  }

  async download() {
    const found = this.#release;
    if (!found || !["available", "error"].includes(this.#state.status)) return this.#state;
    this.#set({ ...this.#state, status: "downloading", receivedBytes: 0, error: "" });
    const part = `${this.#archive(found)}.part`;
    try {
      await mkdir(this.#settings.downloadFolder, { recursive: true, mode: 0o700 });
      const hash = createHash("sha256");
      await pipeline(await this.#open(found.file, found.size), this.#count(hash), createWriteStream(part));
      if (hash.digest("hex") !== found.sha256.toLowerCase())
        throw new Error("The downloaded file is not the one that was released.");
      await rename(part, this.#archive(found));
      return this.#set({ ...this.#state, status: "ready", receivedBytes: found.size });
    } catch (error) {
      await rm(part, { force: true }).catch(() => {}); // a full disk has better use for it
      return this.#fail("The update could not be downloaded.", error);
    }
  }

  /** Puts the new version in the place of the running one, which comes back if that fails. */
  async install() {
    if (!this.#release || !this.isReady) return false;
    const archive = this.#archive(this.#release);
    let lock: DatabaseSync | undefined;
    try {
      lock = lockProgram(this.#settings.programFolder);
      await this.#replaceProgram(archive);
      return true;
    } catch (error) {
      await writeFile(this.#failed, this.#release.version).catch(() => {}); // then it is offered once more
      throw error;
    } finally {
      lock?.close();
      await rm(archive, { force: true });
    }
  }

  async #replaceProgram(archive: string) {
    const { programFolder } = this.#settings;
    const [next, previous] = [`${programFolder}.next`, `${programFolder}.previous`];
    bringBackData(programFolder);
    if (existsSync(join(previous, "data")))
      throw new Error(`${previous} holds data of an earlier version. Keep them in another place first.`);
    await rm(next, { recursive: true, force: true });
    await mkdir(next);
    await runProgram("tar", ["-xozf", archive, "-C", next], 10 * 60_000).catch(async (error: unknown) => {
      await rm(next, { recursive: true, force: true }); // half of it, on a full disk
      throw error;
    });
    await rm(join(next, "data"), { recursive: true, force: true }); // the user's belong there
    await rm(previous, { recursive: true, force: true });
    await runProgram("sync", [], 60_000).catch(() => {}); // after a power cut the new files would be empty
    await rename(next, previous);
    if (!(await exchange(programFolder, previous))) {
      await rename(previous, next);
      await rename(programFolder, previous);
      try {
        await rename(next, programFolder);
      } catch (error) {
        await rename(previous, programFolder);
        throw error;
      }
    }
    try {
      takeAlong(previous, programFolder);
    } catch (error) {
      await rename(programFolder, next); // as with data on a disk of their own, which can't be moved
      await rename(previous, programFolder);
      takeAlong(next, programFolder);
      throw error;
    }
    await rm(previous, { recursive: true, force: true });
  }

  /** The file that names the version that couldn't be installed. */
  get #failed() {
    return join(this.#settings.downloadFolder, "failed");
  }

  #versionThatFailed = () => readFile(this.#failed, "utf8").catch(() => "");

  #archive = ({ file }: Release) => join(this.#settings.downloadFolder, file);

  async #readManifest() {
    const limit = AbortSignal.timeout(longestCheck);
    const manifest = await buffer(await this.#open("release.json", longestText, limit));
    const signature = await buffer(await this.#open("release.json.sig", longestText, limit));
    const isGenuine = verify(null, manifest, this.#settings.releaseKey, Buffer.from(signature.toString(), "base64"));
    if (!isGenuine) throw new Error("The release is not signed by its maker.");
    return v.parse(release, JSON.parse(manifest.toString()));
  }

  /** Opens a file of the release and reads at most so many bytes, as a server might send without end. */
  async #open(name: string, most: number, signal: AbortSignal | null = null) {
    const { releases } = this.#settings;
    if (!/^https?:/.test(releases)) return upTo(most, createReadStream(join(releases, name)));
    const response = await fetch(`${releases.replace(/\/+$/, "")}/${name}`, { signal });
    if (!response.ok || !response.body) throw new Error(`${name}: ${response.status}`);
    return upTo(most, Readable.fromWeb(response.body as ReadableStream));
  }

  #count(hash: ReturnType<typeof createHash>) {
    let receivedBytes = 0;
    let reportedAt = 0;
    return new Transform({
      transform: (chunk: Buffer, _, done) => {
        hash.update(chunk);
        receivedBytes += chunk.length;
        if (Date.now() - reportedAt > reportInterval) {
          reportedAt = Date.now();
          this.#set({ ...this.#state, receivedBytes });
        }
        done(null, chunk);
      },
    });
  }

  #set(state: UpdateState) {
    this.#state = state;
    this.#changed(state);
    return state;
  }

  #fail(message: string, error: unknown) {
    const reason = error instanceof Error ? error.message : String(error);
    return this.#set({ ...this.#state, status: "error", error: `${message} ${reason}` });
  }
}

async function* upTo(most: number, source: AsyncIterable<Buffer>) {
  let size = 0;
  for await (const chunk of source) {
    size += chunk.length;
    if (size > most) throw new Error("The server sends more than was released.");
    yield chunk;
  }
}

/** Locks the program's folder for an update. Throws if another app that runs from it is replacing it already. */
function lockProgram(folder: string) {
  const lock = new DatabaseSync(join(folder, "updating"), { timeout: 100 });
  try {
    lock.exec("BEGIN EXCLUSIVE");
    return lock;
  } catch {
    lock.close();
    throw new Error("Another Vimo is installing one in the same folder.");
  }
}

/** Swaps two folders in one step, so that a power cut leaves no moment without a program. False if it can't. */
async function exchange(one: string, other: string) {
  try {
    const { default: koffi } = await import("koffi");
    const system = koffi.load(null);
    if (process.platform === "darwin")
      return system.func("int renamex_np(const char *one, const char *other, uint32_t how)")(one, other, 2) === 0;
    const rename = system.func("int renameat2(int at, const char *one, int otherAt, const char *other, uint32_t how)");
    return rename(-100, one, -100, other, 2) === 0;
  } catch {
    return false;
  }
}

/**
 * Moves what the release has no name for, as that is the user's: the local back end's data and their own files. Of the
 * installed packages the next start keeps what is still right.
 */
function takeAlong(from: string, to: string) {
  for (const name of readdirSync(from)) if (!existsSync(join(to, name))) renameSync(join(from, name), join(to, name));
}

/** Moves the local back end's data to the new program if a power cut ended the update before that. */
export function bringBackData(programFolder: string) {
  const left = `${programFolder}.previous`;
  // If others may write there, one of them could have made this folder.
  const isOurs = statSync(left, { throwIfNoEntry: false })?.uid === (process.getuid?.() ?? 0);
  if (isOurs) takeAlong(left, programFolder);
}

function isNewer(version: string, than: string) {
  const [one, other] = [version, than].map((text) => text.split(".").map(Number));
  const place = one?.findIndex((number, index) => number !== other?.[index]) ?? -1;
  return place >= 0 && (one?.[place] ?? 0) > (other?.[place] ?? 0);
}
