import { inject, Service } from "@angular/core";
import { dataUrlOf } from "../data-url.ts";
import { EventRemote } from "./event-remote.ts";

const noImage = "Image data not available.";

/** Pictures of events as data URLs. */
@Service()
export class EventMediaService {
  readonly #eventRemote = inject(EventRemote);

  async getImageByEventId(eventId: number) {
    return this.createImageFromBlob(await this.#eventRemote.getImageByEventId(eventId));
  }

  /** A picture as a data URL. Rejects when the bytes only say that there is none. */
  async createImageFromBlob(bytes: Blob | null) {
    if (!bytes || bytes.type === "application/json") throw new Error(noImage);
    return dataUrlOf(bytes);
  }
}
