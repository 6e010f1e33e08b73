import { inject, Injectable } from "@angular/core";
import { noBanner } from "../../../protocol/rest/event-calls.ts";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { CropResult } from "./banner-crop.ts";
import { isBannerFile, largestBanner, warningAbout } from "./banner-rules.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { ThumbnailService } from "./thumbnail-service.ts";

const unreadable = "This picture could not be opened. Choose another one.";

/** The picture of the event: chosen here, or stored with it. */
@Injectable()
export class EventBanner {
  readonly #draft = inject(EventDraft);
  readonly #form = inject(EventForm);
  readonly #eventRemote = inject(EventRemote);
  readonly #media = inject(EventMediaService);
  readonly #thumbnails = inject(ThumbnailService);
  readonly #toast = inject(ToastService);

  /** What is uploaded. */
  Image1File: File | null = null;
  /** What is shown of it. */
  imgurl: string | null = null;
  /** The whole picture, which cropping always starts from. */
  originalImageSrc = "";
  originalType = "";
  /** What was applied last: cropping goes on from there. */
  framing: CropResult["framing"] | null = null;
  /** The stored event's own banner is shown. */
  editImg = false;
  /** The stored banner was replaced or removed. */
  editImgFlag = false;
  typeErrorMessage = "";
  ErrorMessage = "";
  #newest: File | null = null;

  async processBannerFile(file: File) {
    this.typeErrorMessage = this.ErrorMessage = "";
    if (!isBannerFile(file)) this.typeErrorMessage = "Please select images type -- .jpg, .jpeg, .png, .bmp";
    else if (file.size > largestBanner) this.ErrorMessage = "This picture is too large. Choose one of up to 5 MB.";
    else await this.#take(file);
  }

  deleteImg() {
    this.editImg = false;
    this.#clear();
    this.editImgFlag = true;
    this.#form.markAsDirty();
  }

  /** The preview could not be shown. */
  checkImg() {
    this.#clear();
    this.ErrorMessage = unreadable;
  }

  apply({ file, url, framing }: CropResult) {
    this.Image1File = file;
    this.imgurl = url;
    this.framing = framing;
    this.editImgFlag = true;
  }

  uploadImage = (eventId: number) => this.#eventRemote.uploadImg(this.#bannerForm(eventId));

  async updateImage(eventId: number) {
    await this.#eventRemote.updateImg(this.#bannerForm(eventId));
    if (this.editImgFlag) this.#thumbnails.bannerChanged(eventId);
  }

  /** Shows the stored banner. A rescheduled event takes it along. */
  async loadStored(eventId: number) {
    try {
      this.editImg = (await this.#eventRemote.getImagePathByEventId(eventId)) !== noBanner;
      if (!this.editImg || this.#draft.mode !== "reschedule") return;
      const picture = await this.#eventRemote.getImageByEventId(eventId);
      if (!picture.size || !this.editImg || this.Image1File) return;
      const extension = picture.type === "image/png" ? "png" : "jpg";
      this.Image1File = new File([picture], `event-banner.${extension}`, { type: picture.type || "image/jpeg" });
    } catch (error) {
      this.#eventRemote.handleException(error);
    }
  }

  async #take(file: File) {
    this.#newest = file;
    try {
      const url = await this.#media.createImageFromBlob(file);
      const picture = new Image();
      picture.src = url;
      await picture.decode();
      if (this.#newest !== file) return;
      const warning = warningAbout(picture.naturalWidth, picture.naturalHeight);
      if (warning) this.#toast.toast(warning.text, ToastKind.Warning, warning.ms);
      this.Image1File = file;
      this.imgurl = this.originalImageSrc = url;
      this.originalType = file.type;
      this.framing = null;
      this.editImgFlag = true;
      this.#form.markAsDirty();
    } catch {
      if (this.#newest === file) this.ErrorMessage = unreadable;
    }
  }

  #clear() {
    this.#newest = this.Image1File = this.imgurl = this.framing = null;
    this.originalImageSrc = "";
  }

  #bannerForm(eventId: number) {
    const form = new FormData();
    form.append("eventId", String(eventId));
    if (this.Image1File) form.append("file", this.Image1File); // last: the platform reads it when it knows the rest
    return form;
  }
}
