import { inject, Injectable } from "@angular/core";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { smallerPicture } from "../../core/smaller-picture.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { CropResult } from "./banner-crop.ts";
import { isBannerFile, largestBanner, warningAbout } from "./banner-rules.ts";

const unreadable = "This picture could not be opened. Choose another one.";

/** The banner of an event that is being made: chosen, cropped or removed. */
@Injectable()
export class BannerChoice {
  readonly #media = inject(EventMediaService);
  readonly #toast = inject(ToastService);

  /** The file to upload. */
  Image1File: File | null = null;
  /** What is shown of it. */
  imgurl: string | null = null;
  /** The whole picture, from which cropping always starts. */
  originalImageSrc = "";
  originalType = "";
  /** How it was last cropped, to go on from there. */
  framing: CropResult["framing"] | null = null;
  /** Whether the stored banner was replaced or removed. */
  editImgFlag = false;
  typeErrorMessage = "";
  ErrorMessage = "";
  #newest: File | null = null;
  #fetch = () => Promise.resolve();
  #fetched = Promise.resolve();

  /** The event whose stored banner is shown. */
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

  /** Clears a picture that can't be shown. */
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

  /** Loads the stored banner. */
  protected fetch(work: () => Promise<void>) {
    this.#fetch = work;
    return (this.#fetched = work());
  }

  /** Resolves when the stored banner is there. Tries once more if that failed, and then rejects. */
  protected async fetched() {
    try {
      await this.#fetched;
    } catch {
      if (!this.editImgFlag) await this.fetch(this.#fetch);
    }
  }

  /** The form with which the banner is stored. */
  protected async bannerForm(eventId: number) {
    const form = new FormData();
    form.append("eventId", String(eventId));
    // The file comes last, as the platform reads it once it knows the rest.
    if (this.Image1File) form.append("file", (await smallerPicture(this.Image1File, 1920)).file, this.Image1File.name);
    return form;
  }

  protected clear() {
    this.#newest = this.Image1File = this.imgurl = this.framing = null;
    this.originalImageSrc = "";
  }

  /** Shows a picture that was chosen, or that came with the event. */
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

/** A stored banner as a file, to be stored with another event. */
export const bannerFileOf = (picture: Blob) =>
  new File([picture], `event-banner.${picture.type === "image/png" ? "png" : "jpg"}`, {
    type: picture.type || "image/jpeg",
  });
