import { inject, Injectable } from "@angular/core";
import { eventImagePath, noBanner } from "../../../protocol/rest/event-calls.ts";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { BannerChoice, bannerFileOf } from "../../events/create/banner-choice.ts";
import { ThumbnailService } from "../../events/create/thumbnail-service.ts";

/** A webinar's banner: chosen, or stored with it. Its page shows it too. */
@Injectable()
export class WebinarBanner extends BannerChoice {
  readonly #eventRemote = inject(EventRemote);
  readonly #pictures = inject(EventMediaService);
  readonly #thumbnails = inject(ThumbnailService);

  /** Shows the stored one. A copy takes it along as its own. */
  async load(eventId: number, isCopy: boolean) {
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

  /** Stores a new one. Resolves with the address by which documents name it; null when there is none. */
  async store(eventId: number) {
    if (this.Image1File) {
      await this.#eventRemote.updateImg(await this.bannerForm(eventId));
      this.Image1File = null;
      this.#thumbnails.bannerChanged(eventId);
    }
    if (!this.imgurl) return null;
    const name = await this.#eventRemote.getImagePathByEventId(eventId);
    return name === noBanner ? null : `${eventImagePath}${String(eventId)}/${name}`;
  }
}
