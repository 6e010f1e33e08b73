import { isPassing, reasonOf } from "../../core/rest/remote.ts";

interface HeldFile {
  file: File;
  /** What stood in its place before. */
  before: string;
  /** Its lasting address, once it is stored. */
  stored: string | null;
}

/** A file that the platform has refused, and why. */
export interface RefusedFile {
  name: string;
  reason: string;
}

/**
 * Picked files, until a save has stored them. Documents name a file by the address at which it shows meanwhile: copies,
 * undone changes and other tabs need to know nothing of it.
 */
export class PendingFiles {
  readonly #held = new Map<string, HeldFile>();
  /** Resolves when every picture that was picked is ready and has its place: a save waits for them. */
  ready: Promise<unknown> = Promise.resolve();

  expect(picture: Promise<unknown>) {
    this.ready = Promise.all([this.ready, picture]);
  }

  /** The address for the document. `before` is stored again where the file can't be. */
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
