/*
 * Lets the user place a picture in a frame and returns the framed part as a file. Nothing can be
 * moved or applied until onCropImageLoaded has measured picture and frame. From then on slider,
 * wheel and pinch go through onZoomChange, and dragging goes through move; both replace the
 * placement. applyCrop encodes that placement and closes the dialog with the file, a URL to show,
 * and the framing from which a later crop can go on.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, inject, viewChild } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import {
  MAT_DIALOG_DATA,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import type { Point } from "../../core/boxes.ts";
import { EventMediaService } from "../../core/rest/event-media-service.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { cornerColourOf, encodedCrop } from "./banner-canvas.ts";
import { clamped, coverZoomOf, type CropMode, fitZoomOf, type Placement, zoomed } from "./crop-geometry.ts";

interface Framing {
  cropMode: CropMode;
  zoomLevel: number;
  placement: Placement;
}

export interface CropData {
  originalImageSrc: string;
  /** "image/png" stays. Everything else becomes JPEG. */
  type: string;
  /** How this picture was last cropped. */
  framing: Framing | null;
}

export interface CropResult {
  file: File;
  url: string;
  framing: Framing;
}

/** Crops a picture to a banner's shape: moved by pointer or arrow keys, zoomed by slider, wheel or two fingers. */
@Component({
  selector: "banner-crop",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    MatButton,
    MatButtonToggle,
    MatButtonToggleGroup,
    MatDialogActions,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatIcon,
    MatIconButton,
    MatSlider,
    MatSliderThumb,
  ],
  templateUrl: "./banner-crop.html",
  styleUrl: "./banner-crop.css",
  host: { "(window:resize)": "onCropImageLoaded()" },
})
export class BannerCrop {
  readonly data = inject<CropData>(MAT_DIALOG_DATA);
  readonly #dialog = inject<MatDialogRef<BannerCrop, CropResult>>(MatDialogRef);
  readonly #media = inject(EventMediaService);
  readonly #toast = inject(ToastService);
  readonly cropImageRef = viewChild.required<ElementRef<HTMLImageElement>>("picture");
  readonly cropWrapperRef = viewChild.required<ElementRef<HTMLElement>>("frame");

  cropMode: CropMode = this.data.framing?.cropMode ?? "fill";
  zoomLevel = 1;
  coverZoom = 1;
  fitZoom = 1;
  canvasBgColor = "#ffffff";
  /** Where the picture lies; null until it is measured. */
  placement: Placement | null = null;
  isApplying = false;
  /** Fingers or the mouse on the frame. */
  readonly #pointers = new Map<number, Point>();

  get minZoom() {
    // Filling stops at the zoom that covers the frame, so no margin appears. Otherwise the picture
    // may shrink to 80% of the size that just fits.
    return this.cropMode === "fill" ? this.coverZoom : 0.8 * this.fitZoom;
  }
  get maxZoom() {
    return 3 * this.coverZoom;
  }
  /** The zoom, counted from the size at which the whole picture just fits. */
  get zoomPercent() {
    // With a fitZoom of 0.4, a zoomLevel of 0.6 gives 50, and the smallest zoom outside "fill"
    // gives -20.
    return Math.round(100 * (this.zoomLevel / this.fitZoom - 1));
  }
  get #picture() {
    // The picture's own pixels, whatever its size on the page. Both are 0 until it has loaded.
    const { naturalWidth: width, naturalHeight: height } = this.cropImageRef().nativeElement;
    return { width, height };
  }
  get #frame() {
    const { clientWidth: width, clientHeight: height } = this.cropWrapperRef().nativeElement;
    return { width, height };
  }

  onCropImageLoaded() {
    const picture = this.#picture;
    const frame = this.#frame;
    // Runs on window resizes too, which can come before the picture has loaded; zero sizes would
    // spoil the zooms.
    if (!picture.width || !frame.width) return;
    // Must be read before coverZoom is replaced. It keeps the zoom relative to the frame: 1.0 at a
    // coverZoom of 0.5 is 2, so a new coverZoom of 0.6 gives 1.2. It is null at the first
    // measurement.
    const zoomBefore = this.placement && this.zoomLevel / this.coverZoom;
    this.coverZoom = coverZoomOf(picture, frame);
    this.fitZoom = fitZoomOf(picture, frame);
    this.canvasBgColor = cornerColourOf(this.cropImageRef().nativeElement);
    // Used at the first measurement only, and only if its zoom is not below the minimum for the
    // present frame. Otherwise the mode starts afresh.
    const saved = this.data.framing;
    if (zoomBefore) this.onZoomChange(zoomBefore * this.coverZoom);
    else if (saved && saved.zoomLevel >= this.minZoom) {
      this.zoomLevel = saved.zoomLevel;
      this.placement = clamped(saved.placement, frame);
    } else this.#startMode();
  }

  setCropMode(mode: CropMode) {
    this.cropMode = mode;
    this.#startMode();
  }

  onZoomChange(zoom: number) {
    // Clamped here, so callers may pass any zoom.
    this.zoomLevel = Math.min(this.maxZoom, Math.max(this.minZoom, zoom));
    this.placement = zoomed(this.#picture, this.zoomLevel, this.#frame, this.placement);
  }

  onWheel(event: WheelEvent) {
    event.preventDefault();
    // The exponential makes equal turns cancel out: a deltaY of -100 zooms by about 1.22, and +100
    // undoes it, unless a limit was hit.
    this.onZoomChange(this.zoomLevel * Math.exp(-event.deltaY / 500));
  }

  onCropDragStart(event: PointerEvent) {
    // Capturing keeps the moves coming when the pointer leaves the frame during a drag.
    this.cropWrapperRef().nativeElement.setPointerCapture(event.pointerId);
    this.#pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
  }

  /** Moves the picture with one pointer, or zooms it with two. */
  onCropDragMove(event: PointerEvent) {
    const before = this.#pointers.get(event.pointerId);
    // A mouse that moves without a pressed button has no entry, and so moves nothing.
    if (!before) return;
    // Measured before this pointer's new position is stored. If the fingers go from 100 to 150
    // pixels apart, a zoom of 0.8 becomes 1.2.
    const distance = this.#pinchDistance();
    this.#pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    if (this.#pointers.size === 1) this.move(event.clientX - before.x, event.clientY - before.y);
    else if (distance) this.onZoomChange((this.zoomLevel * this.#pinchDistance()) / distance);
  }

  onCropDragEnd(event: PointerEvent) {
    this.#pointers.delete(event.pointerId);
  }

  move(x: number, y: number) {
    if (!this.placement) return;
    this.placement = clamped({ ...this.placement, x: this.placement.x + x, y: this.placement.y + y }, this.#frame);
  }

  async applyCrop() {
    // Taken before the first await, so that the returned framing matches the encoded file even if
    // the picture is moved meanwhile.
    const { cropMode, zoomLevel, placement } = this;
    if (!placement || this.isApplying) return;
    this.isApplying = true;
    try {
      const type = this.data.type === "image/png" ? "image/png" : "image/jpeg";
      const image = this.cropImageRef().nativeElement;
      const bytes = await encodedCrop(image, this.#frame, placement, this.canvasBgColor, type);
      const file = new File([bytes], `event-banner-cropped.${type === "image/png" ? "png" : "jpg"}`, { type });
      const url = await this.#media.createImageFromBlob(file);
      this.#dialog.close({ file, url, framing: { cropMode, zoomLevel, placement } });
    } catch (error) {
      console.error("Banner:", error);
      this.#toast.toast("The picture could not be cropped. Try again.", ToastKind.Danger, 5000);
      // Reset after a failure only, to allow another try. After a success the dialog is closing,
      // and a second press must stay without effect.
      this.isApplying = false;
    }
  }

  #startMode() {
    this.onZoomChange(this.cropMode === "fill" ? this.coverZoom : this.fitZoom);
  }

  #pinchDistance() {
    // Counts the first two pointers in the order they were pressed. Without two it gives 0, which
    // onCropDragMove takes as no pinch.
    const [one, other] = this.#pointers.values();
    return one && other ? Math.hypot(one.x - other.x, one.y - other.y) : 0;
  }
}
