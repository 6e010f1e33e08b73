import type { MediaAddress } from "../../public-address.ts";
import type { MediaEngine, MediaRouter } from "../media-engine.ts";
import { rtpCapabilities } from "./codecs.ts";
import type { Reach } from "./ice-lite-socket.ts";
import { SmallTransport } from "./small-transport.ts";

const thisMachine = "127.0.0.1";

/** The engine that needs nothing but Node: it forwards in the back end's own process. */
export class SmallMedia implements MediaEngine {
  readonly #reach: Reach;
  readonly #rooms = new Set<SmallRouter>();

  constructor(addresses: MediaAddress[] = [{ ip: thisMachine }]) {
    const [only, ...others] = addresses.map(({ ip }) => ip);
    this.#reach = {
      own: only && !others.length ? only : "0.0.0.0",
      told: addresses.flatMap(({ ip, announcedAddress }) => (announcedAddress ? [ip, announcedAddress] : [ip])),
    };
  }

  /** This engine takes a port for each connection, whichever is free. */
  get summary() {
    const { own, told } = this.#reach;
    const reach = own === thisMachine ? "" : `, by any UDP port of ${told.join(", ")}`;
    return `small engine, for about 250 pictures at a time${reach}`;
  }

  openRoom() {
    const room = new SmallRouter(this.#reach, () => this.#rooms.delete(room));
    this.#rooms.add(room);
    return room;
  }

  close() {
    for (const room of [...this.#rooms]) room.close();
  }
}

class SmallRouter implements MediaRouter {
  readonly rtpCapabilities = rtpCapabilities;
  readonly #reach: Reach;
  readonly #transports = new Set<SmallTransport>();
  readonly #onClosed: () => void;
  #closed = false;

  constructor(reach: Reach, onClosed: () => void) {
    this.#reach = reach;
    this.#onClosed = onClosed;
  }

  async createTransport(direction: "send" | "recv") {
    const transport = await SmallTransport.open(direction, this.#reach);
    this.#transports.add(transport);
    transport.closed.add(() => this.#transports.delete(transport));
    if (this.#closed) transport.close();
    return transport;
  }

  close() {
    this.#closed = true;
    for (const transport of [...this.#transports]) transport.close();
    this.#onClosed();
  }
}
