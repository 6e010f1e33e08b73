import { Directive, ElementRef, inject, Input, type OnChanges, type SimpleChanges } from "@angular/core";
import type { Box } from "./grid-plan.ts";

/** Puts a cell into its place of the grid, and lets it glide there from the one before. */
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

  @Input({ required: true, alias: "gridPlace" }) place!: Box;
  @Input() scale = 1;

  ngOnChanges({ place }: SimpleChanges<GridPlace>) {
    const before = place?.previousValue;
    if (!before || (before.x === this.place.x && before.y === this.place.y)) return;
    this.#glideFrom((before.x - this.place.x) * this.scale, (before.y - this.place.y) * this.scale);
  }

  /** Back into the place after it was dragged away. */
  release() {
    const { translate } = this.#element.style;
    this.#element.style.translate = "";
    const [x = 0, y = 0] = translate.split(" ").map(parseFloat);
    this.#glideFrom(x, y);
  }

  /** A glide under way goes on from where it is. */
  #glideFrom(x: number, y: number) {
    const [left = 0, top = 0] = getComputedStyle(this.#element)
      .translate.split(" ")
      .map((part) => parseFloat(part) || 0);
    this.#glide?.cancel();
    const { duration, easing } = motion();
    this.#glide = this.#element.animate(
      { translate: [`${String(x + left)}px ${String(y + top)}px`, "0px 0px"] },
      { duration, easing },
    );
  }
}

function motion() {
  const style = getComputedStyle(document.documentElement);
  return {
    duration: parseFloat(style.getPropertyValue("--vimo-slow")) || 1,
    easing: style.getPropertyValue("--vimo-ease").trim() || "ease",
  };
}
