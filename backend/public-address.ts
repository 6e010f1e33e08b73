import { lookup, resolve4 } from "node:dns/promises";
import { isIP } from "node:net";
import { networkInterfaces } from "node:os";
import type { IceCandidate } from "mediasoup-client/types";
import { isPublic } from "./files/outside-files.ts";
import { again } from "./listeners.ts";
import type { MediaAddresses } from "./media/media-engine.ts";
import { type Settings, WrongSetting } from "./settings.ts";

const thisMachine = "127.0.0.1";
export const isThisMachine = (host: string) => /^(localhost|127\..+|\[::1\])$/.test(host);
/** Milliseconds between looks for the address, as lines at home get another one at night. */
const lookEvery = 60_000;

/** What the system knows of this machine and of names. */
export const system = {
  addresses: () =>
    Object.values(networkInterfaces())
      .flatMap((addresses) => addresses ?? [])
      .flatMap(({ family, internal, address }) => (family === "IPv4" && !internal ? address : [])),
  lookUp: async (name: string) => (await lookup(name, { all: true, family: 4 })).map(({ address }) => address),
  /** Asks the DNS, without this machine's own list of names. */
  askDns: (name: string) => resolve4(name),
};

/** Who can come to the platform: this machine alone, its network, or everybody through a proxy that brings https. */
export class PublicAddress implements MediaAddresses {
  /** What links begin with; undefined while only this machine can come. */
  readonly url: string | undefined;
  /** The address that the back end listens on. */
  readonly hostname: string;
  readonly #system: typeof system;
  /** Whether only this machine can hear and see. */
  readonly #isAlone: boolean;
  /** Addresses at which others find this machine, such as a router's. */
  #outside: string[] = [];
  #stop = () => {};

  static async find(
    { VIMO_PUBLIC_URL, VIMO_MEDIA_ADDRESS }: Pick<Settings, "VIMO_PUBLIC_URL" | "VIMO_MEDIA_ADDRESS">,
    asked = system,
  ) {
    const url = VIMO_PUBLIC_URL ? new URL(VIMO_PUBLIC_URL) : undefined;
    const found = new PublicAddress(url, VIMO_MEDIA_ADDRESS, asked);
    const name = VIMO_MEDIA_ADDRESS ?? (found.url && url?.hostname);
    if (name && !found.#isAlone)
      await found.#follow(name, VIMO_MEDIA_ADDRESS ? "VIMO_MEDIA_ADDRESS" : "VIMO_PUBLIC_URL");
    return found;
  }

  constructor(url: URL | undefined, mediaAddress: string | undefined, asked: typeof system) {
    this.url = url && !isThisMachine(url.hostname) ? url.origin : undefined;
    this.hostname = this.url?.startsWith("http:") ? "0.0.0.0" : thisMachine;
    this.#isAlone = !!mediaAddress && isThisMachine(mediaAddress);
    this.#system = asked;
  }

  own() {
    if (this.#isAlone) return [thisMachine];
    const addresses = this.#system.addresses();
    // Firefox never connects to 127.0.0.1, which is all there is without a network.
    return this.url && addresses.length ? addresses : [thisMachine, ...addresses];
  }

  told(open: IceCandidate[]) {
    const ports = new Map(open.map((candidate) => [`${candidate.protocol} ${String(candidate.port)}`, candidate]));
    const outside = this.#outside.filter((address) => !open.some(({ ip }) => ip === address));
    return [
      ...open,
      ...outside.flatMap((address) =>
        // People in the same house connect without the router.
        [...ports.values()].map((candidate) => ({
          ...candidate,
          foundation: `${candidate.foundation}outside`,
          priority: candidate.priority - 1,
          ip: address,
          address,
        })),
      ),
    ];
  }

  /** All addresses that pages are told. */
  get all() {
    return [...new Set([...this.own(), ...this.#outside])];
  }

  /** Whether any network can open the page, but only this one reaches sound and pictures. */
  get isHalfOpen() {
    return !!this.url?.startsWith("https:") && !this.all.some(isPublic);
  }

  close() {
    this.#stop();
  }

  async #follow(name: string, setting: string) {
    try {
      await this.#look(name);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "ENOTFOUND")
        throw new WrongSetting(`The setting ${setting} names ${name}, which can't be found`);
      console.warn(`${name} can't be looked up now. Until it can, people outside your network hear and see nobody`);
    }
    // Until a lookup succeeds, the last address holds.
    if (!isIP(name)) this.#stop = again(`Looking up ${name}`, lookEvery, () => this.#look(name).catch(() => {}));
  }

  async #look(name: string) {
    const found = await this.#system.lookUp(name);
    // A machine's own name often leads to 127.0.1.1, which says nothing about a router.
    this.#outside = found.some(isThisMachine) ? await this.#system.askDns(name).catch(() => this.#outside) : found;
  }
}
