import type { MediaEngine, MediaRouter } from "../media-engine.ts";
import { rtpCapabilities } from "./codecs.ts";
import { SmallTransport } from "./small-transport.ts";

const thisMachine = "127.0.0.1";

/** The engine that needs nothing but Node: it forwards in the back end's own process. */
export class SmallMedia implements MediaEngine {
  readonly #address: string;
  readonly #rooms = new Set<SmallRouter>();

  constructor(address = thisMachine) {
    this.#address = address;
  }

  /** This engine takes a port for each connection, whichever is free. */
  get summary() {
    const reach = this.#address === thisMachine ? "" : `, by any UDP port of ${this.#address}`;
    return `small engine, for about 250 pictures at a time${reach}`;
  }

  openRoom() {
    const room = new SmallRouter(this.#address, () => this.#rooms.delete(room));
    this.#rooms.add(room);
    return room;
  }

  close() {
    for (const room of [...this.#rooms]) room.close();
  }
}

class SmallRouter implements MediaRouter {
  readonly rtpCapabilities = rtpCapabilities;
  readonly #address: string;
  readonly #transports = new Set<SmallTransport>();
  readonly #onClosed: () => void;
  #closed = false;

  constructor(address: string, onClosed: () => void) {
    this.#address = address;
    this.#onClosed = onClosed;
  }

  async createTransport(direction: "send" | "recv") {
    const transport = await SmallTransport.open(direction, this.#address);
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
