import { hash, randomBytes } from "node:crypto";
import {
  createWriteStream,
  existsSync,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { copyFile, link, readdir, rm, statfs } from "node:fs/promises";
import { join } from "node:path";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { Shares } from "../brakes/shares.ts";
import { contained } from "../listeners.ts";
import { diskIsFull, Refusal } from "../refusal.ts";
import { startLength } from "./file-kinds.ts";
import { expectDrawable } from "./picture-size.ts";
import { megabyte, tooLarge } from "./take-file.ts";

/** The form of a file's name. Its first half is the owner's, and names the folder in which the owner's files lie. */
const nameForm = /^([0-9a-f]{16})-([0-9a-f]{32}(?:\.[a-z0-9]{1,10})?)$/;
const idOf = (owner: string) => hash("sha256", owner).slice(0, 16);
/** The name of a user as an owner of files. */
export const ofUser = (userId: number) => `user ${String(userId)}`;
/** How the folders of forgotten files begin, which are deleted little by little. */
const forgotten = "forgotten-";

/** What a small file counts at least, in bytes: a hundred thousand of them would take long to list. */
const leastRoom = 100_000;
const roomFor = (size: number) => Math.max(size, leastRoom);

/** Bytes of the disk that stay free: running events are kept there, too. */
const leftFree = 500 * megabyte;
export async function freeIn(folder: string) {
  const { bavail, bsize } = await statfs(folder);
  return bavail * bsize - leftFree;
}

interface Limits {
  /** The largest file, in bytes. */
  file: number;
  owner: number;
  /** What an owner without any room left is told. */
  full?: string;
}

interface Keeping {
  /** Looks at the file's first bytes, and refuses what isn't wanted here. */
  expectKind?: (start: Uint8Array) => void;
  /** Who stores it, if several share an owner's room: each gets at most half of what the others leave. */
  by?: string | undefined;
}

/**
 * Files in a folder of the data folder, each with an owner: a room, an event, a user. Names can't be guessed, so
 * knowing one can be the right to read it.
 */
export class FileFolder {
  readonly #folder: string;
  readonly #limits: Limits;
  /** Bytes in use, by the owner's id. */
  readonly #used = new Map<string, number>();
  readonly #shares = new Map<string, Shares>();

  constructor(dataFolder: string, name: string, limits: Limits) {
    this.#folder = join(dataFolder, name);
    this.#limits = limits;
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    // Earlier versions had the files of all owners in one folder.
    for (const file of readdirSync(this.#folder))
      if (nameForm.test(file)) renameSync(this.#at(file), this.#place(file));
      else if (file.startsWith(forgotten)) void this.#clear(file);
  }

  /** Stores a file, with the extension of `fullName`. Resolves with its new name once all of it is on the disk. */
  async keep(owner: string, fullName: string, file: Readable | null, { expectKind, by }: Keeping = {}) {
    if (!file) throw new Refusal("This file is empty");
    if ((await freeIn(this.#folder)) < 0) throw new Refusal(diskIsFull, 413);
    const id = idOf(owner);
    const name = newName(id, fullName);
    const path = this.#place(name);
    let size = 0;
    const shares = this.#sharesOf(id); // the owner may be forgotten meanwhile
    const use = (room: number) => {
      this.#used.set(id, Math.max(0, this.#usedBy(id) + room));
      if (by !== undefined) shares.change(by, room);
    };
    use(leastRoom);
    const checked = async function* (this: FileFolder, chunks: AsyncIterable<Buffer>) {
      let start = Buffer.alloc(0);
      for await (const chunk of chunks) {
        use(roomFor(size + chunk.length) - roomFor(size));
        size += chunk.length;
        this.#expectRoom(id, size, by);
        if (start.length < startLength) {
          start = Buffer.concat([start, chunk.subarray(0, startLength)]);
          if (start.length >= startLength) expectKind?.(start);
        }
        yield chunk;
      }
      if (!size) throw new Refusal("This file is empty");
      if (size < startLength) expectKind?.(start);
    }.bind(this);
    const writing = createWriteStream(path, { mode: 0o600, flush: true });
    try {
      await pipeline(file, checked, writing);
      await expectDrawable(path);
      return name;
    } catch (error) {
      use(-roomFor(size));
      if (!writing.closed) await new Promise<void>((closed) => writing.once("close", () => closed())); // it may yet make the file
      rmSync(path, { force: true });
      throw error;
    }
  }

  /** Stores a small file that is in memory already, at once. */
  keepBytes(owner: string, fullName: string, bytes: Uint8Array) {
    const id = idOf(owner);
    const name = newName(id, fullName);
    writeFileSync(this.#place(name), bytes, { mode: 0o600, flush: true });
    this.#used.delete(id);
    return name;
  }

  /** The path of a file, or null for a name that was never given. */
  pathOf(name: string) {
    return nameForm.test(name) ? this.#at(name.replace("-", "/")) : null;
  }

  has(owner: string, name: string) {
    return this.isOf(owner, name) && existsSync(this.pathOf(name) ?? "");
  }

  isOf(owner: string, name: string) {
    return name.startsWith(idOf(owner));
  }

  /** Copies a file of another owner, without using more of the disk if possible. Resolves with null if it is gone. */
  async copy(owner: string, name: string) {
    const path = this.pathOf(name);
    const size = path === null ? undefined : statSync(path, { throwIfNoEntry: false })?.size;
    if (path === null || size === undefined) return null;
    const id = idOf(owner);
    this.#expectRoom(id, size, undefined, roomFor(size));
    const copy = newName(id, name);
    this.#used.set(id, this.#usedBy(id) + roomFor(size));
    await link(path, this.#place(copy)).catch(() => copyFile(path, this.#place(copy)));
    return copy;
  }

  delete(name: string) {
    const path = this.pathOf(name);
    const size = path === null ? undefined : statSync(path, { throwIfNoEntry: false })?.size;
    if (path === null || size === undefined) return;
    const id = name.slice(0, 16);
    const used = this.#usedBy(id);
    rmSync(path, { force: true });
    this.#used.set(id, used - roomFor(size));
  }

  /** Makes the file count as new from now on. */
  renew(name: string) {
    const path = this.pathOf(name);
    if (path !== null && existsSync(path)) utimesSync(path, new Date(), new Date());
  }

  /** Deletes an owner's files except these, once they are older than `age`. */
  forgetAllBut(owner: string, names: ReadonlySet<string>, age: number) {
    for (const name of this.#namesOf(idOf(owner)))
      if (!names.has(name) && statSync(this.pathOf(name) ?? "").ctimeMs < Date.now() - age) this.delete(name); // a copy is new
  }

  /** Deletes an owner's files: at once for everybody, on the disk little by little, as there may be thousands. */
  forget(owner: string) {
    const id = idOf(owner);
    this.#used.delete(id);
    this.#shares.delete(id);
    if (!existsSync(this.#at(id))) return;
    const name = forgotten + randomBytes(8).toString("hex");
    try {
      renameSync(this.#at(id), this.#at(name));
      void this.#clear(name);
    } catch {
      void this.#clear(id); // Windows moves no folder in which a file is being read
    }
  }

  #clear(name: string) {
    return contained("Deleting files", async () => {
      const folder = this.#at(name);
      for (const file of await readdir(folder)) await rm(join(folder, file), { recursive: true, force: true });
      await rm(folder, { recursive: true, force: true });
    });
  }

  #expectRoom(id: string, size: number, by: string | undefined, growth = 0) {
    const { file: most, owner: mostOfOwner, full = "There is no room for more files here" } = this.#limits;
    if (size > most) throw tooLarge(most);
    const used = this.#usedBy(id) + growth;
    const hasPart = by === undefined || this.#sharesOf(id).fits(by, 0, mostOfOwner - used);
    if (used > mostOfOwner || !hasPart) throw new Refusal(full, 413);
  }

  #sharesOf(id: string) {
    const shares = this.#shares.get(id) ?? new Shares(Infinity);
    this.#shares.set(id, shares);
    return shares;
  }

  #usedBy(id: string) {
    const known = this.#used.get(id);
    if (known !== undefined) return known;
    const used = this.#namesOf(id).reduce((sum, name) => sum + roomFor(statSync(this.pathOf(name) ?? "").size), 0);
    this.#used.set(id, used);
    return used;
  }

  #namesOf(id: string) {
    if (!existsSync(this.#at(id))) return [];
    const names = readdirSync(this.#at(id)).map((file) => `${id}-${file}`);
    return names.filter((name) => nameForm.test(name)); // file managers leave things of their own
  }

  #at = (name: string) => join(this.#folder, name);

  /** Where a file lies, or will. */
  #place(name: string) {
    mkdirSync(this.#at(name.slice(0, 16)), { recursive: true, mode: 0o700 });
    return this.#at(name.replace("-", "/"));
  }
}

function newName(id: string, fullName: string) {
  const [extension = ""] = /\.[a-z0-9]{1,10}$/.exec(fullName.toLowerCase()) ?? [];
  return `${id}-${randomBytes(16).toString("hex")}${extension}`;
}
