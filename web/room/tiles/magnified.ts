import { Directive, ElementRef, inject } from "@angular/core";

const step = 40;

/** The frame of a video that can be magnified: dragged, or moved by arrow keys, the picture always covers it. */
@Directive({
  selector: "[magnified]",
  exportAs: "magnified",
  host: {
    "[class.canDrag]": "factor !== 1",
    "[class.isDragging]": "isDragging",
    "(mousedown)": "hold($event)",
    "(mousemove)": "drag($event)",
    "(mouseup)": "isDragging = false",
    "(mouseleave)": "isDragging = false",
    "(keydown.arrowleft)": "nudge($event, -1, 0)",
    "(keydown.arrowright)": "nudge($event, 1, 0)",
    "(keydown.arrowup)": "nudge($event, 0, -1)",
    "(keydown.arrowdown)": "nudge($event, 0, 1)",
  },
})
export class Magnified {
  readonly #frame = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly factors = [3, 2.5, 2, 1.5, 1];
  factor = 1;
  isDragging = false;
  /** The picture's offset from the pointer that drags it. */
  #grip = { x: 0, y: 0 };

  /** Of the video: `magnified.css` enlarges it. */
  get zoomClass() {
    return `video-${String(this.factor).replace(".", "-")}x`;
  }

  magnify(factor: number) {
    this.factor = factor;
    const { clientWidth, clientHeight } = this.#video;
    const part = factor === 1 ? 0 : -1 / (2 * factor);
    this.#place(clientWidth * part, clientHeight * part);
  }

  hold({ clientX, clientY }: MouseEvent) {
    if (this.factor === 1) return;
    this.isDragging = true;
    const { offsetLeft, offsetTop } = this.#video;
    this.#grip = { x: offsetLeft - clientX, y: offsetTop - clientY };
  }

  drag(event: MouseEvent) {
    if (!this.isDragging) return;
    event.preventDefault();
    this.#pan(event.clientX + this.#grip.x, event.clientY + this.#grip.y);
  }

  nudge(event: Event, x: number, y: number) {
    if (this.factor === 1 || event.target !== this.#frame) return;
    event.preventDefault();
    const { offsetLeft, offsetTop } = this.#video;
    this.#pan(offsetLeft - x * step, offsetTop - y * step);
  }

  /** Each axis moves by itself, as long as the picture covers the frame. */
  #pan(x: number, y: number) {
    const { clientWidth, clientHeight } = this.#video;
    const coversAcross = x < 0 && x + clientWidth * this.factor >= this.#frame.clientWidth;
    const coversDown = y < 0 && y + clientHeight * this.factor >= this.#frame.clientHeight;
    this.#place(coversAcross ? x : null, coversDown ? y : null);
  }

  #place(left: number | null, top: number | null) {
    const { style } = this.#video;
    if (left !== null) style.left = `${String(left)}px`;
    if (top !== null) style.top = `${String(top)}px`;
  }

  get #video() {
    return this.#frame.querySelector("video") as HTMLVideoElement;
  }
}
