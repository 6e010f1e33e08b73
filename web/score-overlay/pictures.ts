import { scorePaths } from "../../protocol/live-scores.ts";
import { dataUrlOf } from "../core/data-url.ts";

/** Logos and faces. They come through the platform, as text: the picture of this page may hold nothing from outside. */
export class Pictures {
  readonly #platform: string;
  readonly #changed: () => void;
  readonly #loaded = new Map<string, string>();

  /** `changed`: another one is there. */
  constructor(platform: string, changed: () => void) {
    this.#platform = platform;
    this.#changed = changed;
  }

  /** The element of a picture, empty until it is there and when there is none. */
  show(path: unknown, name = "") {
    if (typeof path !== "string" || !path) return `<i class="picture ${name}"></i>`;
    if (!this.#loaded.has(path)) void this.#load(path);
    const address = this.#loaded.get(path);
    return `<i class="picture ${name}">${address ? `<img src="${address}" alt="" />` : ""}</i>`;
  }

  async #load(path: string) {
    this.#loaded.set(path, "");
    const answer = await fetch(`${this.#platform}${scorePaths.picture}?path=${encodeURIComponent(path)}`).catch(
      () => null,
    );
    const picture = answer?.ok ? await answer.blob() : null;
    if (!picture?.type.startsWith("image/")) return;
    this.#loaded.set(path, await dataUrlOf(picture));
    this.#changed();
  }
}
