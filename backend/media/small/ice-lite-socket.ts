import { randomBytes } from "node:crypto";
import { createSocket, type RemoteInfo, type Socket } from "node:dgram";
import { once } from "node:events";
import type { IceCandidate, IceParameters } from "mediasoup-client/types";
import type { MediaAddresses } from "../media-engine.ts";
import { answerStunCheck, type IceCredentials } from "./stun.ts";

/** Looks without a packet until a page counts as gone: half a minute. Its socket usually tells first. */
const mostSilentLooks = 60;

/** One UDP socket. It answers connectivity checks and sends to wherever the last nominated one came from. */
export class IceLiteSocket {
  onPacket: (packet: Buffer) => void = () => {};
  onSilent: () => void = () => {};
  readonly #socket: Socket;
  readonly #own: string[];
  readonly #addresses: MediaAddresses;
  #credentials = newCredentials();
  #earlierCredentials: IceCredentials | undefined;
  #remote: { address: string; port: number } | undefined;
  #silentLooks = 0;
  #closed = false;

  static async open(addresses: MediaAddresses) {
    const own = addresses.own();
    const socket = createSocket({
      type: "udp4",
      // Without a lookup of its own each packet waits for a turn of the name resolver.
      lookup: (host, _options, callback) => callback(null, host, 4),
    });
    // `listening` may come before `bind` returns.
    const listening = once(socket, "listening");
    socket.bind(0, own.length === 1 ? own[0] : "0.0.0.0");
    await listening;
    return new IceLiteSocket(socket, own, addresses);
  }

  constructor(socket: Socket, own: string[], addresses: MediaAddresses) {
    this.#socket = socket;
    this.#own = own;
    this.#addresses = addresses;
    socket.on("message", (packet, from) => {
      try {
        this.#receive(packet, from);
      } catch (error) {
        console.warn("media: packet dropped", error); // whatever a page sends, the others stay connected
      }
    });
    socket.on("error", (error) => console.warn("media: socket", error.message));
  }

  get parameters(): IceParameters {
    return { ...this.#credentials, iceLite: true };
  }

  get candidates(): IceCandidate[] {
    const { port } = this.#socket.address();
    const open = this.#own.map((address, index): IceCandidate => ({
      foundation: `local${String(index)}`,
      priority: 1 + this.#own.length - index,
      address,
      ip: address,
      protocol: "udp",
      port,
      type: "host",
    }));
    return this.#addresses.told(open);
  }

  get connected() {
    return this.#remote !== undefined;
  }

  restart() {
    this.#earlierCredentials = this.#credentials;
    this.#credentials = newCredentials();
    return this.parameters;
  }

  send(packet: Buffer) {
    if (this.#remote && !this.#closed) this.#socket.send(packet, this.#remote.port, this.#remote.address);
  }

  /** Called every half a second. It counts looks instead of time, as a back end that slept heard nobody either. */
  checkLiveness() {
    if (this.#remote && ++this.#silentLooks > mostSilentLooks) this.onSilent();
  }

  close() {
    if (this.#closed) return;
    this.#closed = true;
    this.#socket.close();
  }

  #receive(packet: Buffer, from: RemoteInfo) {
    if (this.#closed || !packet.length) return;
    if ((packet[0] ?? 0) > 3) {
      if (from.port === this.#remote?.port && from.address === this.#remote.address) this.onPacket(packet);
      return;
    }
    let check = answerStunCheck(packet, this.#credentials, from);
    if (check) this.#earlierCredentials = undefined;
    else if (this.#earlierCredentials) check = answerStunCheck(packet, this.#earlierCredentials, from);
    if (!check) return;
    this.#silentLooks = 0;
    if (check.nominated || !this.#remote) this.#remote = { address: from.address, port: from.port };
    this.#socket.send(check.answer, from.port, from.address);
  }
}

function newCredentials(): IceCredentials {
  return { usernameFragment: randomBytes(8).toString("hex"), password: randomBytes(16).toString("hex") };
}
