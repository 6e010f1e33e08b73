import { rtpCapabilities } from "./codecs.ts";
import { MediaTransport } from "./media-transport.ts";

export type { DataConsumer, DataProducer } from "./data-streams.ts";
export type { MediaConsumer } from "./media-consumer.ts";
export type { MediaProducer } from "./media-producer.ts";
export type { MediaTransport } from "./media-transport.ts";

/** Forwards what the pages of one room send to those who want it. */
export class MediaRouter {
  readonly rtpCapabilities = rtpCapabilities;
  readonly #transports = new Set<MediaTransport>();
  #closed = false;

  /** `direction` is the page's: what it sends, or what it receives. */
  async createTransport(direction: "send" | "recv") {
    const transport = await MediaTransport.open(direction);
    this.#transports.add(transport);
    transport.closed.add(() => this.#transports.delete(transport));
    if (this.#closed) transport.close();
    return transport;
  }

  close() {
    this.#closed = true;
    for (const transport of [...this.#transports]) transport.close();
  }
}
