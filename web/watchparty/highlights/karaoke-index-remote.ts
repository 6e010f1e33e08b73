import { inject, Service } from "@angular/core";
import * as v from "valibot";
import { StreamLoader } from "../player/stream-loader.ts";

/** Loads files beside a recording, wherever that is, without a token. */
@Service()
export class KaraokeIndexRemote {
  readonly #streams = inject(StreamLoader);

  async getKaraokeIndexDetails<Schema extends v.GenericSchema>(address: string, schema: Schema) {
    return v.parse(schema, JSON.parse(await this.getStreamResponse(address)));
  }

  /** Rejects when there is nothing at the address. */
  async getStreamResponse(address: string) {
    const { status, bytes } = await this.#streams.fetch(this.#streams.reachable(address));
    if (status !== 200) throw new Error(`Nothing at ${address}: ${String(status)}`);
    return new TextDecoder().decode(bytes);
  }

  isThere(address: string) {
    return this.getStreamResponse(address).then(
      () => true,
      () => false,
    );
  }
}
