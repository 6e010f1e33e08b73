import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  ElementRef,
  inject,
  Input,
  NgZone,
} from "@angular/core";
import { rowsInSight } from "../../core/long-list.ts";
import { type Person, PersonTile } from "../tiles/person-tile.ts";
import { gap, type Placement, placePeople } from "./people-placement.ts";

/** People at the same size, as large as possible. Of a crowd that scrolls, it draws only those in sight, and me. */
@Component({
  selector: "people-grid",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PersonTile],
  template: `
    @for (drawn of drawnPeople; track drawn.person?.id) {
      <person-tile
        [peer]="drawn.person"
        [isOnStage]="isOnStage"
        [width]="place.width"
        [style.width.px]="place.width"
        [style.height.px]="place.height"
        [style.grid-area]="areaOf(drawn.index)"
        [attr.role]="place.scrolls ? 'listitem' : null"
        [attr.aria-posinset]="place.scrolls ? drawn.index + 1 : null"
        [attr.aria-setsize]="place.scrolls ? people.length : null"
        (focusin)="lastFocused = drawn.person"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      place-content: center;
      gap: var(--vimo-space-2);
      min-width: 0;
      min-height: 0;
      overflow: clip;
      overflow-clip-margin: 4px; /* the focus ring of a tile */
    }
    :host(.scrolls) {
      display: grid;
      align-content: start;
      margin: -4px;
      padding: 4px;
      overflow: hidden auto;
      scrollbar-width: none;
    }
  `,
  host: {
    "[class.scrolls]": "place.scrolls",
    "[attr.role]": "place.scrolls ? 'list' : null",
    "[style.grid-template]": "template",
  },
})
export class PeopleGrid implements DoCheck {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);
  @Input({ required: true }) people: readonly Person[] = [];
  @Input() isOnStage = false;
  /** Whether it is beside something larger. */
  @Input() isBeside = false;
  /** The number of people in a row. By default it follows from their size. */
  @Input() inRow: number | undefined;
  place: Placement = placePeople(0, 0, 0);
  /** The people with a tile, with their index among all. */
  drawnPeople: { person: Person; index: number }[] = [];
  /** The person whose tile last had the focus. It is always drawn, so that the keyboard keeps its place. */
  lastFocused: Person | undefined;
  #placedFor = "";
  #width = 0;
  #height = 0;
  /** How far it is scrolled. Kept, as asking the browser for it makes it lay the page out. */
  #top = 0;
  #sight = { first: 0, end: 0 };

  constructor() {
    const observer = new ResizeObserver(([entry]) => {
      if (!entry?.contentRect.width) return; // hidden for a while
      this.#zone.run(() => {
        this.#width = entry.contentRect.width;
        this.#height = entry.contentRect.height;
      });
    });
    observer.observe(this.#element);
    const look = () => {
      this.#top = this.#element.scrollTop;
      const { first, end } = this.#rowsInSight();
      if (first !== this.#sight.first || end !== this.#sight.end) this.#zone.run(() => undefined);
    };
    this.#zone.runOutsideAngular(() => {
      this.#element.addEventListener("scroll", look, { passive: true });
    });
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
    });
  }

  ngDoCheck() {
    const count = this.people.length;
    const state = `${String(count)} ${String(this.#width)} ${String(this.#height)} ${String(this.isBeside)} ${String(this.inRow)}`;
    if (state !== this.#placedFor) {
      this.#placedFor = state;
      const before = this.place;
      this.place = placePeople(count, this.#width, this.#height, this.isBeside, this.inRow);
      this.#keepPlace(before);
    }
    if (this.place.scrolls) this.#sight = this.#rowsInSight(); // this makes the browser lay the page out
    this.drawnPeople = this.people.map((person, index) => ({ person, index })).filter((one) => this.#isDrawn(one));
  }

  get template() {
    const { columns, width, height, scrolls } = this.place;
    return scrolls
      ? `repeat(${String(this.#rows)}, ${String(height)}px) / repeat(${String(columns)}, ${String(width)}px)`
      : null;
  }

  areaOf(index: number) {
    const { columns, scrolls } = this.place;
    return scrolls ? `${String(Math.floor(index / columns) + 1)} / ${String((index % columns) + 1)}` : null;
  }

  get #rows() {
    return Math.ceil(this.people.length / this.place.columns);
  }

  #rowsInSight() {
    return rowsInSight(-this.#top, this.#height, this.place.height + gap, this.#rows);
  }

  #isDrawn({ person, index }: { person: Person; index: number }) {
    const row = Math.floor(index / this.place.columns);
    const isInSight = row >= this.#sight.first && row < this.#sight.end;
    return !this.place.scrolls || isInSight || person === this.lastFocused || !person;
  }

  /** Keeps the same people at the upper edge when the rows have changed. */
  #keepPlace(before: Placement) {
    const top = this.#top / (before.height + gap);
    const { columns, height, scrolls } = this.place;
    if (!top || !scrolls || (columns === before.columns && height === before.height)) return;
    const row = Math.floor((Math.floor(top) * before.columns) / columns) + (top % 1);
    queueMicrotask(() => (this.#element.scrollTop = row * (height + gap))); // after the redraw that this is part of
  }
}
