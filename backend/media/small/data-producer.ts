/*
 * Counts the messages and bytes of one data stream, reports the totals through `stats`, and tells
 * its `closed` listeners once when it ends. The data itself is not kept.
 */
import { randomUUID } from "node:crypto";
import type { SctpStreamParameters } from "mediasoup-client/types";
import { Listeners } from "../../listeners.ts";
import type { DataOptions, MediaData } from "../media-engine.ts";

/** Messages that a page sends. */
export class DataProducer implements MediaData {
  readonly id = randomUUID();
  readonly sctpStreamParameters: SctpStreamParameters;
  readonly closed = new Listeners();
  readonly #label: string;
  #isClosed = false;
  #messages = 0;
  #bytes = 0;

  constructor({ sctpStreamParameters, label = "" }: DataOptions) {
    this.sctpStreamParameters = sctpStreamParameters;
    this.#label = label;
  }

  receive(data: Buffer) {
    this.#messages++;
    this.#bytes += data.length;
  }

  async stats() {
    return { id: this.id, label: this.#label, messages: this.#messages, bytes: this.#bytes };
  }

  close() {
    if (this.#isClosed) return;
    // Set before the listeners run, so one that calls `close` again returns at once.
    this.#isClosed = true;
    this.closed.call();
  }
}
