import { isPassing, reasonOf } from "../../core/rest/remote.ts";

interface HeldFile {
  file: File;
  /** The address that the file replaced. */
  before: string;
  /** Its lasting address once it is stored. */
  stored: string | null;
}

/** A file that the platform has refused, and why. */
export interface RefusedFile {
  name: string;
  reason: string;
}

/**
 * Picked files until a save has stored them. Meanwhile documents name a file by the address at which the page shows it,
 * so copies, undo and other tabs need to know nothing of it.
 */
export class PendingFiles {
  readonly #held = new Map<string, HeldFile>();
  /** Resolves once every picked picture is ready and in its place. A save waits for it. */
  ready: Promise<unknown> = Promise.resolve();

  expect(picture: Promise<unknown>) {
    this.ready = Promise.all([this.ready, picture]);
  }

  /** Returns the address for the document. `before` is stored again if the platform refuses the file. */
  hold(file: File, before = "") {
    const address = URL.createObjectURL(file);
    this.#held.set(address, { file, before, stored: null });
    return address;
  }

  fileAt(address: string) {
    return this.#held.get(address)?.file ?? null;
  }

  /** The text with lasting addresses. Files are uploaded one after the other, each once. */
  async stored(text: string, upload: (file: File, address: string) => Promise<string>) {
    const refused: RefusedFile[] = [];
    for (const [address, held] of this.#held) {
      if (!text.includes(address)) continue;
      try {
        held.stored ??= await upload(held.file, address);
      } catch (error) {
        if (isPassing(error)) throw error; // nothing else would arrive either
        refused.push({ name: held.file.name, reason: reasonOf(error, "It could not be stored") });
      }
    }
    let lasting = text;
    for (const address of this.#held.keys()) lasting = lasting.replaceAll(address, this.#lastStored(address));
    return { text: lasting, refused };
  }

  forget() {
    for (const address of this.#held.keys()) URL.revokeObjectURL(address);
    this.#held.clear();
  }

  #lastStored(address: string): string {
    const held = this.#held.get(address);
    return held ? (held.stored ?? this.#lastStored(held.before)) : address;
  }
}
