import { tellOfTrouble } from "../troubles.ts";
import type { MediaRouter, MediaTransport } from "./media-engine.ts";

/** Milliseconds in which a browser has tried all addresses. */
const patience = 10_000;

/** Logs a page that can't reach the engine and so hears and sees nobody, usually as of a firewall. */
export function expectPage({ ports }: MediaRouter, transport: MediaTransport, network: string, person: object) {
  const timer = setTimeout(() => {
    if (!transport.isReached)
      tellOfTrouble(`got no sound or picture through. Firewalls have to leave ${ports} open`, network, person);
  }, patience).unref();
  transport.closed.add(() => clearTimeout(timer));
}
