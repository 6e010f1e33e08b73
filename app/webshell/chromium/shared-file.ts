// The file through which a page hands large values to the shell. Over the socket each byte is copied into fresh
// memory in three processes; here both ends keep using the same few pages.
import { readSync } from "node:fs";
import { type FileHandle, open, readdir } from "node:fs/promises";
import { join } from "node:path";

export interface PlaceInFile {
  at: number;
  length: number;
}

export class SharedFile {
  readonly #file: FileHandle;

  constructor(file: FileHandle) {
    this.#file = file;
  }

  /** Chromium names the files of pages as it likes: this one is known by the mark that it begins with. */
  static async find(profile: string, mark: string) {
    const folder = join(profile, "Default", "File System");
    for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
      if (!entry.isFile()) continue;
      const file = await open(join(entry.parentPath, entry.name));
      const { buffer } = await file.read(Buffer.alloc(mark.length), 0, mark.length, 0);
      if (buffer.toString() === mark) return new SharedFile(file);
      await file.close();
    }
    return undefined;
  }

  read({ at, length }: PlaceInFile) {
    const bytes = Buffer.allocUnsafe(length);
    if (readSync(this.#file.fd, bytes, 0, length, at) < length) throw new Error("The page's file is too short.");
    return bytes;
  }

  close = () => this.#file.close();
}
