import { Event, RTCSctpTransport, type RTCDtlsTransport } from "werift";
import type { SctpParameters } from "mediasoup-client/types";
import type { SecureChannel } from "./secure-channel.ts";

const port = 5000;
const largestMessage = 262_144;

export const sctpParameters: SctpParameters = {
  port,
  OS: 1024,
  MIS: 1024,
  maxMessageSize: largestMessage,
  maxSendMessageSize: largestMessage,
  maxReceiveMessageSize: largestMessage,
};

/** The data channels of one transport. Both ends know their numbers beforehand, so none is announced. */
export class DataAssociation {
  onMessage: (streamId: number, data: Buffer) => void = () => {};
  readonly #transport = new RTCSctpTransport(port, largestMessage);
  readonly #carrier: { dataReceiver: (data: Buffer) => void };

  constructor(channel: SecureChannel) {
    const carrier = {
      id: "data",
      state: "connected",
      role: "server",
      iceTransport: { role: "controlled" },
      onStateChange: new Event<[string]>(),
      onRoleChange: new Event<[string]>(),
      dataReceiver: (_data: Buffer) => {},
      sendData: (data: Buffer) => channel.sendData(data),
    };
    this.#carrier = carrier;
    this.#transport.setDtlsTransport(carrier as unknown as RTCDtlsTransport);
    const { sctp } = this.#transport;
    sctp.isServer = true;
    sctp.onReceive.subscribe((streamId, _kind, data) => this.onMessage(streamId, data));
    sctp.start(port).catch((error: unknown) => console.warn("media: data channels", error));
  }

  receive(data: Buffer) {
    this.#carrier.dataReceiver(data);
  }

  close() {
    this.#transport.stop().catch(() => {});
  }
}
