// The file through which a page and the shell hand each other large values. Over the socket each byte is copied into
// fresh memory in three processes; here both ends keep using the same few pages.
import { readSync, writeSync } from "node:fs";
import { type FileHandle, open, readdir } from "node:fs/promises";
import { join } from "node:path";

export interface PlaceInFile {
  at: number;
  length: number;
}

export class SharedFile {
  readonly #file: FileHandle;
  /** The memory for each place, as fresh memory for each value would take longer than all the rest. */
  readonly #memory = new Map<number, Buffer>();

  constructor(file: FileHandle) {
    this.#file = file;
  }

  /** Finds the page's file by the mark that it begins with, as Chromium names such files as it likes. */
  static async find(profile: string, mark: string) {
    const folder = join(profile, "Default", "File System");
    for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
      if (!entry.isFile()) continue;
      const file = await open(join(entry.parentPath, entry.name), "r+");
      const { buffer } = await file.read(Buffer.alloc(mark.length), 0, mark.length, 0);
      if (buffer.toString() === mark) return new SharedFile(file);
      await file.close();
    }
    return undefined;
  }

  /** Reads bytes, which hold until the call is answered, as then the page puts others in their place. */
  read({ at, length }: PlaceInFile) {
    let memory = this.#memory.get(at);
    if (!memory || memory.length < length) this.#memory.set(at, (memory = Buffer.allocUnsafe(length)));
    if (readSync(this.#file.fd, memory, 0, length, at) < length) throw new Error("The page's file is too short.");
    return memory.subarray(0, length);
  }

  write(bytes: Uint8Array, at: number) {
    writeSync(this.#file.fd, bytes, 0, bytes.length, at);
  }

  close = () => this.#file.close();
}
