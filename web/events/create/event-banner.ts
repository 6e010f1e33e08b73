import { inject, Injectable } from "@angular/core";
import { noBanner } from "../../../protocol/rest/event-calls.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { BannerChoice, bannerFileOf } from "./banner-choice.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { ThumbnailService } from "./thumbnail-service.ts";

/** The event's banner, chosen here or stored with it. */
@Injectable()
export class EventBanner extends BannerChoice {
  readonly #draft = inject(EventDraft);
  readonly #form = inject(EventForm);
  readonly #eventRemote = inject(EventRemote);
  readonly #thumbnails = inject(ThumbnailService);

  /** Whether the stored banner is shown. */
  editImg = false;

  override get storedOf() {
    return this.editImg ? this.#draft.data.eventid : undefined;
  }

  override async processBannerFile(file: File) {
    await super.processBannerFile(file);
    if (this.Image1File === file) this.#form.markAsDirty();
  }

  override deleteImg() {
    this.editImg = false;
    super.deleteImg();
    this.#form.markAsDirty();
  }

  async uploadImage(eventId: number) {
    await this.fetched(); // when the event is held again
    return this.#eventRemote.uploadImg(await this.bannerForm(eventId));
  }

  async updateImage(eventId: number) {
    await this.#eventRemote.updateImg(await this.bannerForm(eventId));
    if (this.editImgFlag) this.#thumbnails.bannerChanged(eventId);
  }

  /** Shows the stored banner. An event that is held again takes it along. */
  loadStored(eventId: number) {
    this.fetch(() => this.#load(eventId)).catch(this.#eventRemote.handleException);
  }

  async #load(eventId: number) {
    const hasBanner = (await this.#eventRemote.getImagePathByEventId(eventId)) !== noBanner;
    this.editImg = hasBanner && !this.editImgFlag; // unless the host has changed it meanwhile
    if (!this.editImg || this.#draft.mode !== "reschedule") return;
    const picture = await this.#eventRemote.getImageByEventId(eventId);
    if (!picture.size || !this.editImg || this.Image1File) return;
    this.Image1File = bannerFileOf(picture);
  }
}
