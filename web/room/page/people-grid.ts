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
import { type Person, PersonTile } from "../tiles/person-tile.ts";
import { type Placement, placePeople } from "./people-placement.ts";

/** People at one size, as large as the place lets them be. */
@Component({
  selector: "people-grid",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PersonTile],
  template: `
    @for (peer of people; track peer?.id) {
      <person-tile
        [peer]="peer"
        [isOnStage]="isOnStage"
        [width]="place.width"
        [style.width.px]="place.width"
        [style.height.px]="place.height"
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
      align-content: start;
      overflow: hidden auto;
      scrollbar-width: none;
    }
  `,
  host: { "[class.scrolls]": "place.scrolls" },
})
export class PeopleGrid implements DoCheck {
  @Input({ required: true }) people: readonly Person[] = [];
  @Input() isOnStage = false;
  /** The grid stands beside something larger. */
  @Input() isBeside = false;
  place: Placement = placePeople(0, 0, 0);
  #placedFor = "";
  #width = 0;
  #height = 0;

  constructor() {
    const zone = inject(NgZone);
    const observer = new ResizeObserver(([entry]) => {
      if (!entry?.contentRect.width) return; // hidden for a while
      zone.run(() => {
        this.#width = entry.contentRect.width;
        this.#height = entry.contentRect.height;
      });
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
    });
  }

  ngDoCheck() {
    const count = this.people.length;
    const state = `${String(count)} ${String(this.#width)} ${String(this.#height)} ${String(this.isBeside)}`;
    if (state === this.#placedFor) return;
    this.#placedFor = state;
    this.place = placePeople(count, this.#width, this.#height, this.isBeside);
  }
}
