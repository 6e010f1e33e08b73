import { Event, RTCSctpTransport, type RTCDtlsTransport } from "werift";
import type { SctpParameters } from "mediasoup-client/types";
import { isReadable } from "./sctp-packet.ts";
import type { SecureChannel } from "./secure-channel.ts";

const port = 5000;
const largestMessage = 262_144;
/** Most parts that wait for others of their message. A browser stops long before, as its window is full. */
const mostWaiting = 5000;

export const sctpParameters: SctpParameters = {
  port,
  OS: 1024,
  MIS: 1024,
  maxMessageSize: largestMessage,
  maxSendMessageSize: largestMessage,
  maxReceiveMessageSize: largestMessage,
};

/** Members that the library keeps private, as its public way leaves a rejection that would end the process. */
interface Association {
  handleData(packet: Buffer): Promise<void>;
  inboundStreams: Record<number, { reassembly: unknown[] }>;
  sackMisOrdered: Set<number>;
}

/** The data channels of one transport. Both ends know their numbers beforehand, so none is announced. */
export class DataAssociation {
  onMessage: (streamId: number, data: Buffer) => void = () => {};
  readonly #transport = new RTCSctpTransport(port, largestMessage);

  constructor(channel: SecureChannel) {
    const carrier = {
      id: "data",
      state: "connected",
      role: "server",
      iceTransport: { role: "controlled" },
      onStateChange: new Event<[string]>(),
      onRoleChange: new Event<[string]>(),
      dataReceiver: () => {},
      sendData: (data: Buffer) => channel.sendData(data),
    };
    this.#transport.setDtlsTransport(carrier as unknown as RTCDtlsTransport);
    const { sctp } = this.#transport;
    sctp.isServer = true;
    sctp.onReceive.subscribe((streamId, _kind, data) => this.onMessage(streamId, data));
    sctp.start(port).catch((error: unknown) => console.warn("media: data channels", error));
  }

  receive(data: Buffer) {
    const association = this.#transport.sctp as unknown as Association;
    const unfinished = Object.values(association.inboundStreams).map(({ reassembly }) => reassembly.length);
    const waiting = unfinished.reduce((sum, parts) => sum + parts, association.sackMisOrdered.size);
    if (isReadable(data) && waiting <= mostWaiting) association.handleData(data).catch(() => {});
  }

  close() {
    this.#transport.stop().catch(() => {});
  }
}
