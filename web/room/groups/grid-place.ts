import { Directive, ElementRef, inject, Input, type OnChanges, type SimpleChanges } from "@angular/core";
import type { Box } from "../../core/boxes.ts";

/** Puts a cell into its place in the grid, and lets it glide there from the former one. */
@Directive({
  selector: "[gridPlace]",
  host: {
    "[style.left.px]": "place.x * scale",
    "[style.top.px]": "place.y * scale",
    "[style.width.px]": "place.width * scale",
    "[style.height.px]": "place.height * scale",
  },
})
export class GridPlace implements OnChanges {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #glide?: Animation;
  #start = { x: 0, y: 0 };

  @Input({ required: true, alias: "gridPlace" }) place!: Box;
  @Input() scale = 1;

  ngOnChanges({ place }: SimpleChanges<GridPlace>) {
    const before = place?.previousValue;
    if (!before || (before.x === this.place.x && before.y === this.place.y)) return;
    this.#glideFrom((before.x - this.place.x) * this.scale, (before.y - this.place.y) * this.scale);
  }

  /** Returns the cell to its place after it was dragged away. */
  release() {
    const { translate } = this.#element.style;
    this.#element.style.translate = "";
    const [x = 0, y = 0] = translate.split(" ").map(parseFloat);
    this.#glideFrom(x, y);
  }

  /** Glides from a place, or on from where it is. Reads no styles, as hundreds glide when people come. */
  #glideFrom(x: number, y: number) {
    const left = 1 - (this.#glide?.effect?.getComputedTiming().progress ?? 1);
    this.#glide?.cancel();
    this.#start = { x: x + left * this.#start.x, y: y + left * this.#start.y };
    const from = `${String(this.#start.x)}px ${String(this.#start.y)}px`;
    this.#glide = this.#element.animate({ translate: [from, "0px 0px"] }, motion());
  }
}

const shared = { frame: -1, timing: { duration: 1, easing: "ease" } };

/** The look's time for a movement, read once for all that move together. */
function motion() {
  const frame = Number(document.timeline.currentTime);
  if (frame === shared.frame) return shared.timing;
  const style = getComputedStyle(document.documentElement);
  shared.frame = frame;
  shared.timing = {
    duration: parseFloat(style.getPropertyValue("--vimo-slow")) || 1,
    easing: style.getPropertyValue("--vimo-ease").trim() || "ease",
  };
  return shared.timing;
}
