import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { SerialQueue } from "./serial-queue.ts";

/** Loads the banners of many cards, one after the other, each once. */
@Service()
export class ThumbnailService {
  readonly eventmediaService = inject(EventMediaService);
  readonly queue = new SerialQueue();
  readonly #images = new Map<number, string>();
  /** Emits the id of an event with a new banner. */
  readonly changed = new Subject<number>();

  async getImageInQueue(eventId: number) {
    return this.#images.get(eventId) ?? this.queue.push(() => this.#fetch(eventId));
  }

  clearQueue() {
    this.queue.stop();
  }

  bannerChanged(eventId: number) {
    this.#images.delete(eventId);
    this.changed.next(eventId);
  }

  async #fetch(eventId: number) {
    if (!eventId) throw new Error("Invalid EventId");
    const image = this.#images.get(eventId) ?? (await this.eventmediaService.getImageByEventId(eventId));
    this.#images.set(eventId, image);
    return image;
  }
}
