// Seals small secrets with a key in the system's keystore, or in a file that only the user can read.
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { findProgram } from "../programs.ts";
import { runProgram } from "../run-program.ts";

/** Milliseconds to wait, as the user may have to unlock the keystore first. */
const unlockTime = 60_000;
const inKeystore = "in the system's keystore";

export function encrypt(key: Buffer, data: Buffer | string) {
  const nonce = randomBytes(12);
  const cipher = createCipheriv("aes-256-gcm", key, nonce);
  const body = Buffer.concat([cipher.update(data), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), body]);
}

export function decrypt(key: Buffer, sealed: Buffer) {
  const decipher = createDecipheriv("aes-256-gcm", key, sealed.subarray(0, 12), { authTagLength: 16 });
  decipher.setAuthTag(sealed.subarray(12, 28));
  return Buffer.concat([decipher.update(sealed.subarray(28)), decipher.final()]);
}

/** Thrown for what can never be read again, as the key that sealed it is gone. */
export class ForeignSeal extends Error {
  constructor() {
    super("This was not sealed on this computer.");
  }
}

/** Reads a file, or returns null if there is none. Other failures reject, as a new key would lose everything. */
export const readIfThere = (path: string) =>
  readFile(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === "ENOENT") return null;
    throw error;
  });

export class Keystore {
  readonly #folder: string;
  #key: Promise<Buffer> | undefined;

  constructor(folder: string) {
    this.#folder = folder;
  }

  async seal(text: string) {
    return encrypt(await this.#open(), text).toString("base64");
  }

  async unseal(sealed: string) {
    const key = await this.#open();
    try {
      return decrypt(key, Buffer.from(sealed, "base64")).toString();
    } catch {
      throw new ForeignSeal();
    }
  }

  #open() {
    this.#key ??= this.#readKey().catch((error: unknown) => {
      this.#key = undefined; // a locked keystore may be open the next time
      throw error;
    });
    return this.#key;
  }

  async #readKey() {
    // Notes where the key is, so that a keystore that is away for a moment never leads to a second key.
    const note = join(this.#folder, "keystore");
    const noted = String((await readIfThere(note)) ?? "");
    if (noted && noted !== inKeystore) return Buffer.from(noted, "base64");
    const attributes = ["application", "vimo", "folder", this.#folder];
    const program = findProgram("secret-tool");
    if (noted) {
      const stored = program && (await runProgram(program, ["lookup", ...attributes], unlockTime).catch(() => null));
      if (stored?.length) return Buffer.from(stored.toString(), "base64");
      // A lookup finds nothing in a locked keyring either, but a search does. Only if that is empty the key is gone.
      const found = program && (await runProgram(program, ["search", "--all", ...attributes]).catch(() => null));
      if (found?.length !== 0)
        throw new Error("The system's keyring is locked or not running. Unlock it and try again.");
    }
    const key = randomBytes(32);
    const text = key.toString("base64");
    const isStored =
      program !== undefined &&
      (await runProgram(program, ["store", "--label=Vimo", ...attributes], unlockTime, text)
        .then(() => runProgram(program, ["lookup", ...attributes]))
        .then((stored) => stored.toString().trim() === text)
        .catch(() => false));
    await mkdir(this.#folder, { recursive: true });
    await writeFile(note, isStored ? inKeystore : text, { mode: 0o600, flush: true });
    return key;
  }
}
