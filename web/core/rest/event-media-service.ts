import { inject, Service } from "@angular/core";
import { EventRemote } from "./event-remote.ts";

const noImage = "Image data not available.";

/** Pictures of events as data URLs. */
@Service()
export class EventMediaService {
  readonly #eventRemote = inject(EventRemote);

  async getImageByEventId(eventId: number) {
    return this.createImageFromBlob(await this.#eventRemote.getImageByEventId(eventId));
  }

  /** Rejects when the bytes are no picture but an answer that there is none. */
  createImageFromBlob(bytes: Blob | null) {
    return new Promise<string>((resolve, reject) => {
      if (!bytes || bytes.type === "application/json") throw new Error(noImage);
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result as string);
      reader.onerror = () => reject(reader.error ?? new Error(noImage));
      reader.readAsDataURL(bytes);
    });
  }
}
