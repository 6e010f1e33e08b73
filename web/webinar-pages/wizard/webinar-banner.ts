import { inject, Injectable } from "@angular/core";
import { eventImagePath, noBanner } from "../../../protocol/rest/event-calls.ts";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { isPassing } from "../../core/rest/remote.ts";
import { BannerChoice, bannerFileOf } from "../../events/create/banner-choice.ts";
import { ThumbnailService } from "../../events/create/thumbnail-service.ts";

/** A webinar's banner, chosen or stored. Its page shows it too. */
@Injectable()
export class WebinarBanner extends BannerChoice {
  readonly #eventRemote = inject(EventRemote);
  readonly #pictures = inject(EventMediaService);
  readonly #thumbnails = inject(ThumbnailService);
  #isCopy = false;

  /** Shows the stored banner. A copy takes it along as its own. */
  load(eventId: number, isCopy: boolean) {
    this.#isCopy = isCopy;
    return this.fetch(() => this.#load(eventId, isCopy));
  }

  async #load(eventId: number, isCopy: boolean) {
    this.clear();
    this.editImgFlag = false;
    if ((await this.#eventRemote.getImagePathByEventId(eventId)) === noBanner) return;
    const picture = await this.#eventRemote.getImageByEventId(eventId);
    const url = await this.#pictures.createImageFromBlob(picture);
    if (this.editImgFlag) return; // the host was faster
    this.show(url, picture.type);
    if (!isCopy) return;
    this.Image1File = bannerFileOf(picture);
    this.editImgFlag = true;
  }

  /** Stores a new banner. */
  async store(eventId: number) {
    try {
      await this.fetched();
    } catch (error) {
      const isMissed = this.#isCopy; // for others the platform has the banner
      this.#isCopy &&= isPassing(error);
      if (isMissed) throw error;
    }
    if (!this.Image1File) return;
    await this.#eventRemote.updateImg(await this.bannerForm(eventId));
    this.Image1File = null;
    this.#thumbnails.bannerChanged(eventId);
  }

  /** The name of the stored banner in documents, or null if there is none or the host has removed it. */
  async storedAddress(eventId: number) {
    if (this.editImgFlag && !this.imgurl) return null;
    const name = await this.#eventRemote.getImagePathByEventId(eventId);
    return name === noBanner ? null : `${eventImagePath}${String(eventId)}/${name}`;
  }
}
