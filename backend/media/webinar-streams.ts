import type { Seal } from "../sealed.ts";
import type { NameOfToken } from "./whip.ts";

/**
 * The keys with which webinars go live from their people's pages. Each is made of the person and the webinar by a
 * secret of this platform, and so is the name under which its stream is watched: the same again after a reload and a
 * restart. Who has the link learns nothing of the key.
 */
export class WebinarStreams {
  readonly #seal: Seal;

  constructor(seal: Seal) {
    this.#seal = seal;
  }

  keyOf(webinar: string, person: string) {
    return this.#keyTo(this.#sign(`name ${webinar} ${person}`));
  }

  readonly nameOfToken: NameOfToken = (token) => {
    const [name = ""] = token.split(".");
    const isOurs = this.#seal.hash(token).equals(this.#seal.hash(this.#keyTo(name)));
    return isOurs ? `live-${name}` : null;
  };

  #keyTo(name: string) {
    return `${name}.${this.#sign(`key ${name}`)}`;
  }

  #sign(text: string) {
    return this.#seal.hash(text).subarray(0, 18).toString("base64url");
  }
}
