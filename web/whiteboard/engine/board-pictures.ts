import { Subject } from "rxjs";

/** The pictures of a board by their file names. Each is fetched once, and drawn when it comes. */
export class BoardPictures {
  readonly wanted = new Subject<string>();
  readonly #addresses = new Map<string, string>();

  addressOf(src: string) {
    const address = this.#addresses.get(src);
    if (address !== undefined) return address;
    this.#addresses.set(src, "");
    this.wanted.next(src);
    return "";
  }

  add(src: string, picture: Blob) {
    this.#addresses.set(src, URL.createObjectURL(picture));
  }

  /** Forgets a picture that could not be loaded, so that the next drawing asks again. */
  miss(src: string) {
    this.#addresses.delete(src);
  }

  clear() {
    for (const address of this.#addresses.values()) URL.revokeObjectURL(address);
    this.#addresses.clear();
  }
}
