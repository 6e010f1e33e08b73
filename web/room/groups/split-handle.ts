import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";

const narrowest = 400;
const largestShare = 0.8;
const step = 0.05;

/**
 * Between two neighbours: how much of the width the first one has. By drag or by arrow keys. Dragged below what it may
 * have, or clicked twice, it goes back to where it stood at first.
 */
@Component({
  selector: "split-handle",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: "",
  host: {
    role: "separator",
    tabindex: "0",
    "aria-orientation": "vertical",
    "aria-label": "Width of the stage",
    "[attr.aria-valuenow]": "(share * 100).toFixed()",
    "(pointerdown)": "hold($event)",
    "(pointermove)": "drag($event)",
    "(dblclick)": "shareChange.emit(null)",
    "(keydown.arrowLeft)": "put(share - step)",
    "(keydown.arrowRight)": "widen()",
  },
  styles: `
    :host {
      position: relative;
      width: 100%;
      border-radius: 4px;
      cursor: col-resize;
      touch-action: none;
    }
    :host::after {
      position: absolute;
      inset: calc(50% - 20px) 2px;
      border-radius: 2px;
      background: var(--mat-sys-outline);
      content: "";
    }
    :host(:hover)::after {
      background: var(--mat-sys-primary);
    }
  `,
})
export class SplitHandle {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly step = step;
  @Input({ required: true }) share = 0;
  /** The part on the left; null where the edge stood before anybody moved it. */
  @Output() readonly shareChange = new EventEmitter<number | null>();

  hold(event: PointerEvent) {
    this.#element.setPointerCapture(event.pointerId);
  }

  drag({ pointerId, clientX }: PointerEvent) {
    if (!this.#element.hasPointerCapture(pointerId)) return;
    const { left, width } = this.#whole;
    this.put((clientX - left) / width);
  }

  /** Goes a step on. From a smaller first size the edge comes to the least at once. */
  widen() {
    this.put(Math.max(this.share + step, this.#least));
  }

  put(share: number) {
    this.shareChange.emit(share < this.#least ? null : Math.min(share, largestShare));
  }

  get #least() {
    return Math.min(largestShare, narrowest / this.#whole.width);
  }

  get #whole() {
    return (this.#element.parentElement ?? this.#element).getBoundingClientRect();
  }
}
