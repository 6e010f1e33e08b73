/*
 * Passes the messages of a page on to those who receive them, and counts messages and bytes on
 * both sides. A consumer registers a callback with its producer, whose `receive` calls them in
 * turn, and each callback sends the message under the consumer's own stream number. Closing a
 * producer closes its consumers, while a consumer can close alone.
 */
import { randomUUID } from "node:crypto";
import type { SctpStreamParameters } from "mediasoup-client/types";
import { Listeners } from "../listeners.ts";

export interface DataProducerOptions {
  sctpStreamParameters: SctpStreamParameters;
  label?: string | undefined;
  protocol?: string | undefined;
}

type Deliver = (kind: number, data: Buffer) => void;

class DataStream {
  readonly id = randomUUID();
  readonly label: string;
  readonly protocol: string;
  readonly sctpStreamParameters: SctpStreamParameters;
  readonly closed = new Listeners();
  #isClosed = false;
  protected messages = 0;
  protected bytes = 0;

  constructor({ sctpStreamParameters, label = "", protocol = "" }: DataProducerOptions) {
    this.sctpStreamParameters = sctpStreamParameters;
    this.label = label;
    this.protocol = protocol;
  }

  stats() {
    return { id: this.id, label: this.label, messages: this.messages, bytes: this.bytes };
  }

  close() {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.closed.call();
  }
}

/** Messages that a page sends to others. */
export class DataProducer extends DataStream {
  readonly #receivers = new Set<Deliver>();

  /** `kind` tells text from bytes, as data channels number them. */
  receive(kind: number, data: Buffer) {
    this.messages++;
    this.bytes += data.length;
    for (const deliver of this.#receivers) deliver(kind, data);
  }

  addReceiver(deliver: Deliver) {
    this.#receivers.add(deliver);
    return () => this.#receivers.delete(deliver);
  }
}

export class DataConsumer extends DataStream {
  readonly dataProducerId: string;

  constructor(
    producer: DataProducer,
    streamId: number,
    send: (stream: SctpStreamParameters, ...message: Parameters<Deliver>) => void,
  ) {
    // The constructor picks only label, protocol and stream parameters from this copy, so the
    // consumer keeps an id and counters of its own.
    super({ ...producer, sctpStreamParameters: { ...producer.sctpStreamParameters, streamId } });
    this.dataProducerId = producer.id;
    const stopReceiving = producer.addReceiver((kind, data) => {
      this.messages++;
      this.bytes += data.length;
      send(this.sctpStreamParameters, kind, data);
    });
    // Listeners are called within `close`, so nothing more is sent once it has returned.
    this.closed.add(stopReceiving);
    // A consumer that closed earlier gets this call too, and the guard in `close` makes it do
    // nothing.
    producer.closed.add(() => this.close());
  }
}
