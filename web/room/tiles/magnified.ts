/*
 * Enlarges the video in a frame and lets pointer and arrow keys move it. `factor` and `isDragging`
 * drive the classes, while the position lives only in the video's inline `left` and `top` and is
 * read back from its offsets. Drags and keys both go through `#pan`, which guards the edges;
 * `magnify` places the picture directly.
 */
import { Directive, ElementRef, inject, NgZone } from "@angular/core";
import { followPointer } from "../../core/follow-pointer.ts";
import { ShownWidths } from "../client/shown-widths.ts";

/**
 * Pixels that one press of an arrow key moves the picture.
 */
const step = 40;

/** The frame of a video that can be magnified. Dragged or moved by arrow keys, the picture always covers it. */
@Directive({
  selector: "[magnified]",
  exportAs: "magnified",
  host: {
    "[class.canDrag]": "factor !== 1",
    "[class.isDragging]": "isDragging",
    "(pointerdown)": "hold($event)",
    "(keydown.arrowleft)": "nudge($event, -1, 0)",
    "(keydown.arrowright)": "nudge($event, 1, 0)",
    "(keydown.arrowup)": "nudge($event, 0, -1)",
    "(keydown.arrowdown)": "nudge($event, 0, 1)",
  },
})
export class Magnified {
  readonly #frame = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly factors = [3, 2.5, 2, 1.5, 1];
  readonly #zone = inject(NgZone);
  readonly #widths = inject(ShownWidths);
  factor = 1;
  isDragging = false;

  /** The video's class, with which `magnified.css` enlarges it. */
  get zoomClass() {
    // 2.5 gives "video-2-5x", as a dot would need escaping in a CSS selector.
    return `video-${String(this.factor).replace(".", "-")}x`;
  }

  magnify(factor: number) {
    this.factor = factor;
    this.#widths.magnify(this.#video, factor);
    const { clientWidth, clientHeight } = this.#video;
    // At factor 2 this is -0.25, so a video 400 pixels wide starts at left -100. Factor 1 puts it
    // back to 0.
    const part = factor === 1 ? 0 : -1 / (2 * factor);
    this.#place(clientWidth * part, clientHeight * part);
  }

  /** Moves the picture without redrawing the page. */
  hold(event: PointerEvent) {
    const isOnPicture = event.target === this.#video && event.button === 0;
    if (this.factor === 1 || this.isDragging || !isOnPicture) return;
    this.isDragging = true;
    // The place at the start of the drag, to which the pointer's distance is added.
    const { offsetLeft, offsetTop } = this.#video;
    this.#zone.runOutsideAngular(() => {
      followPointer(
        event,
        ({ x, y }) => this.#pan(offsetLeft + x, offsetTop + y),
        () => this.#zone.run(() => (this.isDragging = false)),
      );
    });
  }

  nudge(event: Event, x: number, y: number) {
    // Keys pressed in a control inside the frame bubble up to here and are left to that control.
    if (this.factor === 1 || event.target !== this.#frame) return;
    event.preventDefault();
    const { offsetLeft, offsetTop } = this.#video;
    // Subtracted, so the right arrow moves the picture left and shows more of its right side.
    this.#pan(offsetLeft - x * step, offsetTop - y * step);
  }

  /** Moves the picture along each axis on which it still covers the frame. */
  #pan(x: number, y: number) {
    const { clientWidth, clientHeight } = this.#video;
    // With a frame and a video of 400 pixels at factor 2, x may run from -400 to just below 0. A
    // move beyond that is dropped for this axis, not shortened, while the other axis can still
    // move.
    const coversAcross = x < 0 && x + clientWidth * this.factor >= this.#frame.clientWidth;
    const coversDown = y < 0 && y + clientHeight * this.factor >= this.#frame.clientHeight;
    this.#place(coversAcross ? x : null, coversDown ? y : null);
  }

  #place(left: number | null, top: number | null) {
    const { style } = this.#video;
    if (left !== null) style.left = `${String(left)}px`;
    if (top !== null) style.top = `${String(top)}px`;
  }

  /**
   * Needs a video in the frame, as the cast hides a null from the compiler.
   */
  get #video() {
    return this.#frame.querySelector("video") as HTMLVideoElement;
  }
}
