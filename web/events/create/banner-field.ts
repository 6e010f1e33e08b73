/*
 * Passes files from the file input or from a drop to BannerChoice, which checks them and holds the
 * picture, its messages and its framing. Cropping opens BannerCrop with what BannerChoice holds
 * and gives the result back to it. The field itself remembers only whether something is being
 * dragged over it.
 */
import { ChangeDetectionStrategy, Component, inject, input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { firstValueFrom } from "rxjs";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { BannerChoice } from "./banner-choice.ts";
import { BannerCrop, type CropData, type CropResult } from "./banner-crop.ts";
import { acceptedBanners } from "./banner-rules.ts";
import { EventMedia } from "./event-media.ts";
import { FieldError } from "./field-error.ts";

/** The field for the event's banner: takes a chosen or dropped file, shows it, and lets it be cropped and removed. */
@Component({
  selector: "banner-field",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventMedia, FieldError, MatButton, MatIcon],
  templateUrl: "./banner-field.html",
  styleUrl: "./banner-field.css",
})
export class BannerField {
  /** What kinds of files it takes. */
  readonly hint = input("JPG, PNG or BMP, up to 5 MB. 1280 × 720 fits best.");
  readonly banner = inject(BannerChoice);
  readonly #dialog = inject(MatDialog);
  readonly acceptedBanners = acceptedBanners;
  isDragOver = false;

  onFileChanged(input: HTMLInputElement) {
    const [file] = input.files ?? [];
    // Not awaited, because processBannerFile puts a refusal or an unreadable picture into the
    // banner's own messages.
    if (file) void this.banner.processBannerFile(file);
    input.value = ""; // the same file can be chosen again
  }

  onBannerDragOver(event: DragEvent) {
    // Browsers allow a drop only where dragover is cancelled.
    event.preventDefault();
    event.stopPropagation();
    this.isDragOver = true;
  }

  onBannerDragLeave(event: DragEvent) {
    event.preventDefault();
    event.stopPropagation();
    this.isDragOver = false;
  }

  onBannerDrop(event: DragEvent) {
    // Ends the highlight, as no dragleave follows a drop, and keeps the browser from opening the
    // file itself.
    this.onBannerDragLeave(event);
    // Only the first of several files is taken. Dropped text brings no file and changes nothing.
    const [file] = event.dataTransfer?.files ?? [];
    if (file) void this.banner.processBannerFile(file);
  }

  async openCropModal() {
    const { originalImageSrc, originalType, framing } = this.banner;
    const crop = openDialog<BannerCrop, CropData, CropResult>(this.#dialog, BannerCrop, {
      width: "720px",
      data: { originalImageSrc, type: originalType, framing },
    });
    const result = await firstValueFrom(crop.afterClosed());
    // A dialog that was dismissed gives undefined, and the banner stays as it was.
    if (result) this.banner.apply(result);
  }
}
