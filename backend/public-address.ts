import { lookup } from "node:dns/promises";
import { networkInterfaces } from "node:os";
import { WrongSetting } from "./settings.ts";

/** Where a page finds the media. `announcedAddress` is the one that a router in front of this machine shows. */
export interface MediaAddress {
  ip: string;
  announcedAddress?: string;
  /** Tells both: people in the same house come without the router. */
  exposeInternalIp?: boolean;
}

export interface PublicAddress {
  /** What links begin with; undefined when only this machine can come. */
  url?: string;
  /** What the back end listens on. */
  hostname: string;
  media: MediaAddress[];
}

const thisMachine = "127.0.0.1";
const isThisMachine = (host: string) => /^(localhost|127\..+|\[::1\])$/.test(host);

/** Who can come, and how: the machine itself, its network, or everybody through a proxy that brings https. */
export async function publicAddress(
  setting: string | undefined,
  ownAddresses = addressesOfThisMachine(),
): Promise<PublicAddress> {
  const url = setting ? new URL(setting) : undefined;
  if (!url || isThisMachine(url.hostname))
    return { hostname: thisMachine, media: [thisMachine, ...ownAddresses].map((ip) => ({ ip })) }; // Firefox never connects to 127.0.0.1
  const found = await lookup(url.hostname, { all: true, family: 4 }).catch(() => []);
  if (!found.length) throw new WrongSetting(`The setting VIMO_PUBLIC_URL names ${url.hostname}, which can't be found`);

  const media: MediaAddress[] = (ownAddresses.length ? ownAddresses : [thisMachine]).map((ip) => ({ ip }));
  // A machine's own name often leads to 127.0.1.1: that says nothing about a router.
  const isOurs = found.some(({ address }) => isThisMachine(address) || ownAddresses.includes(address));
  if (!isOurs && media[0]) Object.assign(media[0], { announcedAddress: found[0]?.address, exposeInternalIp: true });
  return { url: url.origin, hostname: url.protocol === "https:" ? thisMachine : "0.0.0.0", media };
}

function addressesOfThisMachine() {
  return Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .flatMap(({ family, internal, address }) => (family === "IPv4" && !internal ? address : []));
}
