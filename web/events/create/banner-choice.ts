import { inject, Injectable } from "@angular/core";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { smallerPicture } from "../../core/smaller-picture.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { CropResult } from "./banner-crop.ts";
import { isBannerFile, largestBanner, warningAbout } from "./banner-rules.ts";

const unreadable = "This picture could not be opened. Choose another one.";

/** The picture at the top of an event that is being made: chosen, framed, removed. */
@Injectable()
export class BannerChoice {
  readonly #media = inject(EventMediaService);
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
  /** The stored banner was replaced or removed. */
  editImgFlag = false;
  typeErrorMessage = "";
  ErrorMessage = "";
  #newest: File | null = null;
  #fetch = () => Promise.resolve();
  #fetched = Promise.resolve();

  /** The event whose stored banner is shown as it is. */
  get storedOf(): number | undefined {
    return undefined;
  }

  async processBannerFile(file: File) {
    this.typeErrorMessage = this.ErrorMessage = "";
    if (!isBannerFile(file)) this.typeErrorMessage = "Please select images type -- .jpg, .jpeg, .png, .bmp";
    else if (file.size > largestBanner) this.ErrorMessage = "This picture is too large. Choose one of up to 5 MB.";
    else await this.#take(file);
  }

  deleteImg() {
    this.clear();
    this.editImgFlag = true;
  }

  /** The preview could not be shown. */
  checkImg() {
    this.clear();
    this.ErrorMessage = unreadable;
  }

  apply({ file, url, framing }: CropResult) {
    this.Image1File = file;
    this.imgurl = url;
    this.framing = framing;
    this.editImgFlag = true;
  }

  /** Brings the stored one. */
  protected fetch(work: () => Promise<void>) {
    this.#fetch = work;
    return (this.#fetched = work());
  }

  /** A copy is stored with its banner: what didn't come is asked for once more. Rejects if it doesn't come then either. */
  protected async fetched() {
    try {
      await this.#fetched;
    } catch {
      if (!this.editImgFlag) await this.fetch(this.#fetch);
    }
  }

  /** The banner as the platform takes it. */
  protected async bannerForm(eventId: number) {
    const form = new FormData();
    form.append("eventId", String(eventId));
    // Last: the platform reads it when it knows the rest.
    if (this.Image1File) form.append("file", (await smallerPicture(this.Image1File, 1920)).file, this.Image1File.name);
    return form;
  }

  protected clear() {
    this.#newest = this.Image1File = this.imgurl = this.framing = null;
    this.originalImageSrc = "";
  }

  /** Shows a picture as it is chosen or came with the event. */
  protected show(url: string, type: string) {
    this.imgurl = this.originalImageSrc = url;
    this.originalType = type;
    this.framing = null;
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
      this.show(url, file.type);
      this.editImgFlag = true;
    } catch {
      if (this.#newest === file) this.ErrorMessage = unreadable;
    }
  }
}

/** A stored banner as a file that can be stored with another event. */
export const bannerFileOf = (picture: Blob) =>
  new File([picture], `event-banner.${picture.type === "image/png" ? "png" : "jpg"}`, {
    type: picture.type || "image/jpeg",
  });
