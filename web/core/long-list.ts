import { DestroyRef, Directive, type DoCheck, ElementRef, inject, Input, NgZone, type OnChanges } from "@angular/core";

const spareRows = 2;

/** The rows that can be seen, and a few beyond, from `first` up to `end`, which isn't included. */
export function rowsInSight(top: number, height: number, rowHeight: number, rows: number) {
  const first = Math.floor(-top / rowHeight) - spareRows;
  const end = Math.ceil((height - top) / rowHeight) + spareRows;
  return { first: Math.min(Math.max(first, 0), rows), end: Math.min(Math.max(end, 0), rows) };
}

/**
 * Draws only `shown`, the items of a long list that are in sight, whatever element scrolls. All items need the same
 * height.
 */
@Directive({
  selector: "[longList]",
  exportAs: "longList",
  host: {
    style: "display: grid",
    role: "list",
    "[style.grid-template-columns]": "'repeat(' + columns + ', minmax(0, 1fr))'",
    "[style.grid-auto-rows.px]": "itemHeight",
    "[style.gap.px]": "gap",
    "[style.padding-top.px]": "first * rowHeight",
    "[style.padding-bottom.px]": "(rows - end) * rowHeight",
    "(window:resize)": "look()",
  },
})
export class LongList<T> implements DoCheck, OnChanges {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);

  @Input({ required: true, alias: "longList" }) items!: readonly T[];
  @Input({ required: true }) itemHeight!: number;
  /** The space between rows and columns. */
  @Input() gap = 0;
  /** The number of items side by side, by the list's width. */
  @Input() columnsOf: (width: number) => number = () => 1;

  #nextLook = 0;
  columns = 1;
  first = 0;
  end = 0;
  shown: readonly T[] = [];

  constructor() {
    const look = () => {
      this.look();
    };
    // Outside Angular's zone, as scrolling must not redraw the page. Captured, as it doesn't bubble.
    this.#zone.runOutsideAngular(() => {
      document.addEventListener("scroll", look, { capture: true, passive: true });
    });
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener("scroll", look, { capture: true });
      cancelAnimationFrame(this.#nextLook);
    });
  }

  ngOnChanges() {
    this.#arrange();
  }

  /** Looks again, as what stands above the list may have grown or gone. */
  ngDoCheck() {
    if (this.#nextLook) return;
    this.#zone.runOutsideAngular(() => {
      this.#nextLook = requestAnimationFrame(() => {
        this.#nextLook = 0;
        this.look();
      });
    });
  }

  get rows() {
    return Math.ceil(this.items.length / this.columns);
  }

  get rowHeight() {
    return this.itemHeight + this.gap;
  }

  look() {
    const { first, end } = this.#sight();
    if (first === this.first && end === this.end && this.columns === this.#columnsNow()) return;
    this.#zone.run(() => {
      this.#arrange();
    });
  }

  /** Scrolls to an item by its index, as it may not be drawn yet. */
  scrollTo(index: number) {
    const top = Math.floor(index / this.columns) * this.rowHeight;
    const below = this.#element.offsetHeight - top - this.itemHeight;
    // With this margin the list is as high as the item with its gaps, and stands where that does.
    this.#element.style.scrollMargin = `${String(this.gap - top)}px 0 ${String(this.gap - below)}px`;
    this.#element.scrollIntoView({ block: "nearest", behavior: "smooth" });
  }

  /** The number of columns. Before it is laid out, a list has no width. */
  #columnsNow() {
    return this.columnsOf(this.#element.clientWidth || innerWidth);
  }

  #sight() {
    return rowsInSight(this.#element.getBoundingClientRect().top, innerHeight, this.rowHeight, this.rows);
  }

  #arrange() {
    this.columns = this.#columnsNow();
    const { first, end } = this.#sight();
    this.first = first;
    this.end = end;
    this.shown = this.items.slice(first * this.columns, end * this.columns);
  }
}
