/*
 * Lets somebody move and zoom a chosen picture under a round frame, and hands the part inside back
 * as text. The cropper and the slider share one transform, so dragging and zooming add up. Crop
 * events put a square blob into a signal, and while that is empty the save button is disabled.
 * Saving cuts the corners from the latest blob and closes the dialog with what is left.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { type ImageCroppedEvent, ImageCropperComponent, type ImageTransform } from "ngx-image-cropper";

export interface ImageCropData {
  /** As the change event of a file chooser. */
  image: { target: { files: ArrayLike<File> | null } };
}
export interface ImageCropResult {
  /** A PNG, clipped to a circle: Base64 without the header of a data URL. */
  croppedImage: string;
}

/** Cuts a round picture of a person. Closes without a result when it is not saved. */
@Component({
  selector: "image-crop-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [ImageCropperComponent, MatButton, MatDialogModule, MatIcon, MatIconButton, MatSlider, MatSliderThumb],
  styles: `
    image-cropper {
      height: min(360px, 50vh);
      padding: 0;
      touch-action: none;
      --cropper-overlay-color: var(--mat-sys-surface-container-high);
    }
    .zoom {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
      padding-top: var(--vimo-space-4);
    }
    mat-slider {
      flex: 1;
    }
  `,
  template: `
    <h2 mat-dialog-title>Choose what to show</h2>
    <mat-dialog-content>
      @if (isUnreadable) {
        <p class="refused" role="alert">This file can't be shown. Choose a JPG or PNG picture.</p>
      } @else if (file) {
        <image-cropper
          [imageFile]="file"
          [roundCropper]="true"
          [maintainAspectRatio]="true"
          [aspectRatio]="1"
          [allowMoveImage]="true"
          [transform]="transform"
          [resizeToWidth]="512"
          [onlyScaleDown]="true"
          format="png"
          output="blob"
          (transformChange)="transform = $event"
          (imageCropped)="crop($event)"
          (loadImageFailed)="isUnreadable = true"
        />
        <label class="zoom">
          <mat-icon>zoom_in</mat-icon>
          <mat-slider min="1" max="4" step="0.01">
            <input matSliderThumb aria-label="Zoom" [value]="transform.scale ?? 1" (valueChange)="zoom($event)" />
          </mat-slider>
        </label>
      }
    </mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Cancel</button>
      <button matButton="filled" [disabled]="!cropped()" (click)="save()">Save Image</button>
    </mat-dialog-actions>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class ImageCropDialogComponent {
  readonly #dialog = inject<MatDialogRef<ImageCropDialogComponent, ImageCropResult>>(MatDialogRef);
  /**
   * Undefined when the chooser has null or an empty list; with several files only the first
   * counts.
   */
  readonly file = inject<ImageCropData>(MAT_DIALOG_DATA).image.target.files?.[0];
  transform: ImageTransform = { scale: 1 };
  /** A signal, as the cropper tells of it from outside the zone. */
  readonly cropped = signal<Blob | null>(null);
  isUnreadable = false;

  constructor() {
    // The template draws neither cropper nor message without a file, so there would be nothing to
    // do here.
    if (!this.file) this.#dialog.close();
  }

  zoom(scale: number) {
    // A new object, since a binding notices only a changed reference. The other parts stay: a
    // picture that was dragged aside and is zoomed from 1 to 2 keeps its shift.
    this.transform = { ...this.transform, scale };
  }

  crop({ blob }: ImageCroppedEvent) {
    // An event without a blob empties the signal, which disables saving again.
    this.cropped.set(blob ?? null);
  }

  async save() {
    const square = this.cropped();
    // The dialog stays open until the PNG is ready, as the result is awaited before closing.
    if (square) this.#dialog.close({ croppedImage: await roundPicture(square) });
  }
}

/** A square picture with nothing outside its circle, as the text of a PNG. */
async function roundPicture(square: Blob) {
  const picture = await createImageBitmap(square);
  const canvas = document.createElement("canvas");
  // The width serves for both sides, which relies on the cropper's aspect ratio of 1.
  const size = (canvas.width = canvas.height = picture.width);
  const context = canvas.getContext("2d");
  context?.arc(size / 2, size / 2, size / 2, 0, 2 * Math.PI);
  // Clipping affects only what is drawn later, so it has to precede the picture. At a size of 512
  // the circle has its middle at 256, 256 and a radius of 256; the corners stay transparent.
  context?.clip();
  context?.drawImage(picture, 0, 0);
  return canvas.toDataURL("image/png").replace(/^data:[^,]*,/, "");
}
