import { scorePaths } from "../../protocol/live-scores.ts";
import { dataUrlOf } from "../core/data-url.ts";

/** Logos and faces, loaded through the platform as text: a picture of this page may hold nothing from outside. */
export class Pictures {
  readonly #platform: string;
  readonly #changed: () => void;
  readonly #loaded = new Map<string, string>();

  /** `changed`: called when another picture has loaded. */
  constructor(platform: string, changed: () => void) {
    this.#platform = platform;
    this.#changed = changed;
  }

  /** The markup of a picture; empty until it has loaded, or without one. */
  show(path: unknown, name = "") {
    const isNamed = typeof path === "string" && path !== "";
    return this.#element(
      isNamed ? `${this.#platform}${scorePaths.picture}?path=${encodeURIComponent(path)}` : "",
      name,
    );
  }

  /** The scoring service's logo, which is beside this page. */
  showService() {
    return this.#element("logo.svg", "service");
  }

  #element(address: string, name: string) {
    if (address && !this.#loaded.has(address)) void this.#load(address);
    const picture = this.#loaded.get(address);
    return `<i class="picture ${name}">${picture ? `<img src="${picture}" alt="" />` : ""}</i>`;
  }

  async #load(address: string) {
    this.#loaded.set(address, "");
    try {
      const answer = await fetch(address);
      const picture = answer.ok ? await answer.blob() : null;
      if (picture?.type.startsWith("image/")) {
        this.#loaded.set(address, await dataUrlOf(picture));
        this.#changed();
      } else if (answer.status >= 429) this.#loaded.delete(address);
    } catch {
      this.#loaded.delete(address); // so that the next score tries again
    }
  }
}
