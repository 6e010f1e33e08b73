/*
 * Keeps the open rooms of the engine and the open transports of each room, so that closing the
 * engine closes its rooms and closing a room closes its transports. Rooms and transports take
 * themselves out of these sets when they close, through the callbacks given to them here.
 */
import { type MediaAddresses, type MediaEngine, type MediaRouter, thisMachineAlone } from "../media-engine.ts";
import { rtpCapabilities } from "./codecs.ts";
import { SmallTransport } from "./small-transport.ts";

/** What a firewall has to leave open: each connection has a port of its own. */
const ports = "any UDP port";

/** The engine that needs nothing but Node: it forwards in the back end's own process. */
export class SmallMedia implements MediaEngine {
  readonly mostPictures = 250;
  readonly isInThread = true;
  readonly summary = `small engine, for about ${String(this.mostPictures)} pictures at a time`;
  readonly ports = ports;
  readonly #addresses: MediaAddresses;
  readonly #rooms = new Set<SmallRouter>();

  constructor(addresses = thisMachineAlone) {
    this.#addresses = addresses;
  }

  openRoom() {
    // The callback names the room before it is assigned, which works because it runs no earlier
    // than the room's close.
    const room = new SmallRouter(this.#addresses, () => this.#rooms.delete(room));
    this.#rooms.add(room);
    return room;
  }

  close() {
    for (const room of [...this.#rooms]) room.close();
  }
}

class SmallRouter implements MediaRouter {
  readonly rtpCapabilities = rtpCapabilities;
  readonly ports = ports;
  readonly #addresses: MediaAddresses;
  readonly #transports = new Set<SmallTransport>();
  readonly #onClosed: () => void;
  #closed = false;

  constructor(addresses: MediaAddresses, onClosed: () => void) {
    this.#addresses = addresses;
    this.#onClosed = onClosed;
  }

  async createTransport(direction: "send" | "recv") {
    const transport = await SmallTransport.open(direction, this.#addresses);
    this.#transports.add(transport);
    transport.closed.add(() => this.#transports.delete(transport));
    // The room may have closed while the socket was being opened. Its close could not see this
    // transport yet, so it is closed here, after the listener that takes it out of the set is in
    // place.
    if (this.#closed) transport.close();
    return transport;
  }

  close() {
    // Set before the loop, so that a createTransport still waiting closes its transport itself.
    this.#closed = true;
    for (const transport of [...this.#transports]) transport.close();
    this.#onClosed();
  }
}
