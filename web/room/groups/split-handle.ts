import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";

const narrowest = 400;
const largestShare = 0.8;
const step = 0.05;

/**
 * The edge between two neighbours, moved by drag or arrow keys. Dragged below the least width, or clicked twice, it
 * returns to where it was at first.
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
  /** The new share of the left side; null for its first place. */
  @Output() readonly shareChange = new EventEmitter<number | null>();

  hold(event: PointerEvent) {
    this.#element.setPointerCapture(event.pointerId);
  }

  drag({ pointerId, clientX }: PointerEvent) {
    if (!this.#element.hasPointerCapture(pointerId)) return;
    const { left, width } = this.#whole;
    this.put((clientX - left) / width);
  }

  /** Moves the edge a step on, or from a smaller first width to the least one. */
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
