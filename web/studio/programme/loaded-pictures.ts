/** A loaded picture, with a name that no other one has. */
export interface LoadedPicture {
  name: string;
  image: HTMLImageElement;
}

const retryDelay = 5000;

let count = 0;

/** Loads a picture. Rejects anything else. */
export async function loadPicture(url: string): Promise<LoadedPicture> {
  const image = new Image();
  image.src = url;
  await image.decode();
  return { name: `picture ${String(++count)}`, image };
}

/** Pictures by their data URLs, each loaded once. */
export class LoadedPictures {
  readonly #loading = new Map<string, Promise<LoadedPicture>>();
  readonly #loaded = new Map<string, LoadedPicture>();

  /** Loads a picture. Rejects anything else. */
  load(url: string) {
    const known = this.#loading.get(url) ?? this.#load(url);
    this.#loading.set(url, known);
    return known;
  }

  /** A picture if it has loaded. Otherwise it begins to load. */
  get(url: string) {
    if (!this.#loading.has(url)) this.load(url).catch((error: unknown) => console.warn("[studio] no picture", error));
    return this.#loaded.get(url);
  }

  keepOnly(urls: ReadonlySet<string>) {
    for (const pictures of [this.#loading, this.#loaded])
      for (const url of pictures.keys()) if (!urls.has(url)) pictures.delete(url);
  }

  async #load(url: string) {
    try {
      const picture = await loadPicture(url);
      this.#loaded.set(url, picture);
      return picture;
    } catch (error) {
      setTimeout(() => this.#loading.delete(url), retryDelay); // tries again then, as the computer may have been busy
      throw error;
    }
  }
}
