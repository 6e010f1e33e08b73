import { Listeners } from "../listeners.ts";
import type { Seal } from "../sealed.ts";
import type { NameOfToken } from "./whip.ts";

/**
 * The keys with which webinars go live from their people's pages. Each is made of the person and the webinar by a
 * secret of this platform, and so is the name under which its stream is watched, so both stay the same after a reload
 * and a restart. The link doesn't reveal the key.
 */
export class WebinarStreams {
  readonly #seal: Seal;
  /** People whose key opens. A room that is restored fills it in. */
  readonly #allowed = new Set<string>();
  /** Called when what is streamed under this name has to end. */
  readonly ended = new Listeners<[name: string]>();

  constructor(seal: Seal) {
    this.#seal = seal;
  }

  keyOf(webinar: string, person: string) {
    this.allow(webinar, person);
    return this.#keyTo(this.#nameOf(webinar, person));
  }

  /** Lets somebody go live, and returns their key. */
  allow(webinar: string, person: string) {
    this.#allowed.add(this.#nameOf(webinar, person));
  }

  /** Ends somebody's right to go live, also from a program that has their key. */
  end(webinar: string, person: string) {
    const name = this.#nameOf(webinar, person);
    this.#allowed.delete(name);
    this.ended.call(shown(name));
  }

  readonly nameOfToken: NameOfToken = (token) => {
    const [name = ""] = token.split(".");
    const isOurs = this.#seal.hash(token).equals(this.#seal.hash(this.#keyTo(name)));
    return isOurs && this.#allowed.has(name) ? shown(name) : null;
  };

  #nameOf = (webinar: string, person: string) => this.#sign(`name ${webinar} ${person}`);

  #keyTo(name: string) {
    return `${name}.${this.#sign(`key ${name}`)}`;
  }

  #sign(text: string) {
    return this.#seal.hash(text).subarray(0, 18).toString("base64url");
  }
}

const shown = (name: string) => `live-${name}`;
