import { lookup as lookUp, type LookupAddress } from "node:dns";
import { once } from "node:events";
import { get as getPlain, type IncomingMessage } from "node:http";
import { get as getSecure } from "node:https";
import { BlockList, isIP, type LookupFunction } from "node:net";
import { Refusal } from "../refusal.ts";

const timeLimit = 10_000;
const mostRedirects = 5;

/** Networks without public web sites: this machine, the house, and reserved ranges. */
const closed = new BlockList();
for (const [network, bits] of [
  ["0.0.0.0", 8],
  ["10.0.0.0", 8],
  ["100.64.0.0", 10],
  ["127.0.0.0", 8],
  ["169.254.0.0", 16],
  ["172.16.0.0", 12],
  ["192.0.0.0", 24],
  ["192.0.2.0", 24],
  ["192.88.99.0", 24],
  ["192.168.0.0", 16],
  ["198.18.0.0", 15],
  ["198.51.100.0", 24],
  ["203.0.113.0", 24],
  ["224.0.0.0", 3],
] as const)
  closed.addSubnet(network, bits, "ipv4");
/** Only public addresses of IPv6, without those that lead on to addresses of IPv4. */
const open = new BlockList();
open.addSubnet("2000::", 3, "ipv6");
for (const [network, bits] of [
  ["2001::", 23],
  ["2001:db8::", 32],
  ["2002::", 16],
  ["3fff::", 20],
] as const)
  closed.addSubnet(network, bits, "ipv6");

export const isPublic = (address: string) =>
  isIP(address) === 6
    ? open.check(address, "ipv6") && !closed.check(address, "ipv6")
    : isIP(address) === 4 && !closed.check(address, "ipv4");

const inHouse = () => new Refusal("Only public addresses can be used");

/** Looks up a name for a connection, and refuses addresses that aren't public. Nobody can change it after that. */
const publicLookup: LookupFunction = (hostname, options, callback) => {
  lookUp(hostname, { ...options, all: true }, (error, addresses: LookupAddress[]) => {
    const [first] = addresses ?? [];
    if (error ?? !first) callback(error ?? new Error("no address"), "");
    else if (!addresses.every(({ address }) => isPublic(address))) callback(inHouse(), "");
    else if (options.all) callback(null, addresses);
    else callback(null, first.address, first.family);
  });
};

/** Fetches files at addresses that people wrote, only from the public web. */
export class OutsideFiles {
  readonly #admitted: ReadonlySet<string>;
  readonly #shareHost: string | undefined;

  /** `admitted`: hosts with their ports that may be asked even if their address isn't public. */
  constructor(admitted: readonly string[], shareHost?: string) {
    this.#admitted = new Set(admitted);
    this.#shareHost = shareHost;
  }

  /** Resolves with the file as it comes. Rejects with a reason for whoever wrote the address. */
  async open(address: string): Promise<IncomingMessage> {
    const signal = AbortSignal.timeout(timeLimit);
    let url = this.#directLink(new URL(address));
    for (let turn = 0; turn <= mostRedirects; turn++) {
      const answer = await this.#ask(url, signal);
      const { statusCode = 0, headers } = answer;
      if (statusCode === 200) return answer;
      answer.destroy();
      if (statusCode < 300 || statusCode > 399 || !headers.location)
        throw new Refusal(`There is nothing at this address (${String(statusCode)})`);
      url = new URL(headers.location, url);
    }
    throw new Refusal("This address redirects in a circle");
  }

  async #ask(url: URL, signal: AbortSignal) {
    const isAdmitted = this.#admitted.has(url.host);
    const host = url.hostname.replace(/^\[|\]$/g, "");
    if (!/^https?:$/.test(url.protocol) || (!isAdmitted && isIP(host) && !isPublic(host))) throw inHouse();
    const get = url.protocol === "https:" ? getSecure : getPlain;
    // An agent of its own uses no proxy, which would look names up itself.
    const request = get(url, { signal, agent: false, ...(!isAdmitted && { lookup: publicLookup }) });
    try {
      const [answer] = (await once(request, "response")) as [IncomingMessage];
      return answer;
    } catch (error) {
      if (error instanceof Refusal) throw error;
      throw new Refusal(signal.aborted ? "This address takes too long to answer" : "Nobody answers at this address");
    }
  }

  /** The address of the file itself, for a link to the page on which a file-sharing service shows it. */
  #directLink(url: URL) {
    const [, id] = /^\/file\/d\/([^/]+)/.exec(url.pathname) ?? [];
    if (url.host !== this.#shareHost || !id) return url;
    return new URL(`/uc?id=${encodeURIComponent(id)}&export=download`, url);
  }
}
