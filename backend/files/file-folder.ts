import { hash, randomBytes } from "node:crypto";
import { createWriteStream, mkdirSync, readdirSync, rmSync, statSync } from "node:fs";
import { open } from "node:fs/promises";
import { join } from "node:path";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { Refusal } from "../refusal.ts";
import { kindOf, startLength } from "./file-kinds.ts";
import { tooLarge } from "./take-file.ts";

const nameForm = /^[0-9a-f]{16}-[0-9a-f]{32}(\.[a-z0-9]{1,10})?$/;
const startOfNames = (owner: string) => `${hash("sha256", owner).slice(0, 16)}-`;

interface Limits {
  /** In bytes: of one file, and of all that one owner has. */
  file: number;
  owner: number;
}

/**
 * Files in a folder of the data folder, each with an owner: a room, an event, a user. Their names can't be guessed: where
 * that is enough, knowing one is the right to read it.
 */
export class FileFolder {
  readonly #folder: string;
  readonly #limits: Limits;
  readonly #used = new Map<string, number>();

  constructor(dataFolder: string, name: string, limits: Limits) {
    this.#folder = join(dataFolder, name);
    this.#limits = limits;
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
  }

  /** Resolves with the file's name once all of it is on the disk. Of `fullName` the extension stays. */
  async keep(owner: string, fullName: string, file: Readable | null) {
    if (!file) throw new Refusal("This file is empty");
    const [extension = ""] = /\.[a-z0-9]{1,10}$/.exec(fullName.toLowerCase()) ?? [];
    const name = `${startOfNames(owner)}${randomBytes(16).toString("hex")}${extension}`;
    const path = join(this.#folder, name);
    let size = 0;
    const use = (bytes: number) => {
      size += bytes;
      this.#used.set(owner, this.usedBy(owner) + bytes);
    };
    const { file: most, owner: mostOfOwner } = this.#limits;
    const counted = async function* (this: FileFolder, chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        use(chunk.length);
        if (size > most) throw tooLarge(most);
        if (this.usedBy(owner) > mostOfOwner) throw new Refusal("There is no room for more files here", 413);
        yield chunk;
      }
    }.bind(this);
    try {
      await pipeline(file, counted, createWriteStream(path, { mode: 0o600 }));
      if (!size) throw new Refusal("This file is empty");
      return name;
    } catch (error) {
      use(-size);
      rmSync(path, { force: true });
      throw error;
    }
  }

  /** Where the file is; null for a name that was never given. */
  pathOf(name: string) {
    return nameForm.test(name) ? join(this.#folder, name) : null;
  }

  /** In bytes. */
  usedBy(owner: string) {
    const known = this.#used.get(owner);
    if (known !== undefined) return known;
    const used = this.#namesOf(owner).reduce((sum, name) => sum + statSync(join(this.#folder, name)).size, 0);
    this.#used.set(owner, used);
    return used;
  }

  async kindOf(name: string) {
    const file = await open(join(this.#folder, name));
    const { buffer } = await file.read(Buffer.alloc(startLength), 0, startLength, 0);
    await file.close();
    return kindOf(buffer);
  }

  isOf(owner: string, name: string) {
    return name.startsWith(startOfNames(owner));
  }

  /** A file of another owner for this one too. Null when it is gone. */
  async copy(owner: string, name: string) {
    const path = this.pathOf(name);
    const file = path === null ? null : await open(path).catch(() => null);
    return file && this.keep(owner, name, file.createReadStream());
  }

  delete(owner: string, name: string) {
    const path = join(this.#folder, name);
    const size = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
    const used = this.usedBy(owner);
    rmSync(path, { force: true });
    this.#used.set(owner, used - size);
  }

  /** Deletes the other files of an owner, once they are older than `age`. */
  forgetAllBut(owner: string, names: ReadonlySet<string>, age: number) {
    for (const name of this.#namesOf(owner))
      if (!names.has(name) && statSync(join(this.#folder, name)).mtimeMs < Date.now() - age) this.delete(owner, name);
  }

  /** Deletes all files of an owner. */
  forget(owner: string) {
    for (const name of this.#namesOf(owner)) rmSync(join(this.#folder, name), { force: true });
    this.#used.delete(owner);
  }

  #namesOf(owner: string) {
    return readdirSync(this.#folder).filter((name) => name.startsWith(startOfNames(owner)));
  }
}
