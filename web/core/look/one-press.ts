import { Directive, ElementRef, inject, Input, NgZone, type OnChanges, type SimpleChanges } from "@angular/core";

/** Milliseconds in which a press was still meant for what stood there before. */
const stillMeant = 700;

/**
 * Around answers that make way for the next ones: the second press of a double click doesn't answer those, nor does a
 * key that is held. Where they also change by themselves, `onePress` says what stands there: for a moment after that has
 * changed no press counts. Where they move, as in a list, it is a number that changes then, such as their place: a key
 * still counts on what had the focus before.
 */
@Directive({ selector: "[onePress]" })
export class OnePress implements OnChanges {
  @Input() onePress: string | number = "";
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);
  #changedAt = -Infinity;
  #focusedAt = -Infinity;
  #pause?: ReturnType<typeof setTimeout>;

  constructor() {
    const stop = (click: MouseEvent) => {
      const hasMoved = typeof this.onePress === "number";
      const isMeant = hasMoved && click.detail === 0 && this.#focusedAt < this.#changedAt;
      const isTooSoon = !isMeant && performance.now() < this.#changedAt + stillMeant;
      if (click.detail > 1 || isTooSoon) click.stopPropagation();
    };
    this.#element.addEventListener("click", stop, { capture: true });
    this.#element.addEventListener("focusin", () => (this.#focusedAt = performance.now()));
    this.#element.addEventListener("keydown", (key) => {
      if (key.repeat && key.key === "Enter") key.preventDefault();
    });
  }

  ngOnChanges({ onePress }: SimpleChanges<OnePress>) {
    const stoodThere = onePress && !onePress.firstChange && onePress.previousValue !== "";
    if (stoodThere) this.#beginPause();
  }

  /** For a moment no press counts, which screen readers are told, too. */
  #beginPause() {
    this.#changedAt = performance.now();
    this.#element.ariaDisabled = "true";
    clearTimeout(this.#pause);
    this.#pause = this.#zone.runOutsideAngular(() => setTimeout(() => (this.#element.ariaDisabled = null), stillMeant));
  }
}
