import { tellOfTrouble } from "../troubles.ts";
import type { MediaRouter, MediaTransport } from "./media-engine.ts";

/** A browser has tried all addresses by then. */
const patience = 10_000;

/** After a page has connected: where nothing gets through it hears and sees nobody, and a firewall is the usual reason. */
export function expectPage({ ports }: MediaRouter, transport: MediaTransport, network: string, person: object) {
  const timer = setTimeout(() => {
    if (!transport.isReached)
      tellOfTrouble(`got no sound or picture through. Firewalls have to leave ${ports} open`, network, person);
  }, patience).unref();
  transport.closed.add(() => clearTimeout(timer));
}
