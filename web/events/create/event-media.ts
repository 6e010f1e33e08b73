/*
 * Loads an event's picture when its element is first seen, and again whenever the thumbnail
 * service announces a change for that event. Both triggers run `#load`, which asks for the picture
 * either through the queue or directly. The template then chooses by `imageData` first and
 * `loader` second: picture, spinner or projected content.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input } from "@angular/core";
import { takeUntilDestroyed } from "@angular/core/rxjs-interop";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { filter, take } from "rxjs";
import { WhenSeen } from "../../core/when-seen.ts";
import { ThumbnailService } from "./thumbnail-service.ts";

/** An event's banner, filling the element around it. Without one, the projected content shows. */
@Component({
  selector: "event-media",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatProgressSpinner],
  hostDirectives: [WhenSeen],
  host: { "[class.card-style]": "publicEvent()" },
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
      overflow: hidden;
      color: var(--mat-sys-on-surface-variant);
      background: var(--mat-sys-surface-container);
    }
    :host(.card-style) {
      aspect-ratio: 16 / 9;
      height: auto;
      border-radius: var(--mat-sys-corner-small);
    }
    img {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
  template: `
    @if (imageData) {
      <img [src]="imageData" alt="Card image" />
    } @else if (loader) {
      <mat-spinner diameter="24" aria-label="Loading picture" />
    } @else {
      <ng-content><mat-icon aria-hidden="true">image</mat-icon></ng-content>
    }
  `,
})
export class EventMedia {
  /**
   * Read only inside callbacks, because a required input throws if it is read before the parent
   * has set it. A new id doesn't load anything by itself.
   */
  readonly eventId = input.required<number | undefined>();
  /** Whether it waits for its turn, as one of many. */
  readonly inQueue = input(false, { transform: booleanAttribute });
  readonly publicEvent = input(false, { transform: booleanAttribute });

  readonly #thumbnails = inject(ThumbnailService);
  imageData: string | null = null;
  /**
   * True until the first load ends. Later loads don't set it again, so what is shown stays in
   * place until the new picture arrives.
   */
  loader = true;

  constructor() {
    // `takeUntilDestroyed` without an argument needs an injection context, so this has to stay in
    // the constructor.
    this.#thumbnails.changed
      .pipe(
        filter((eventId) => eventId === this.eventId()),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.#load());
    // `take(1)` keeps further sightings from loading the picture again.
    inject(WhenSeen)
      .whenSeen.pipe(take(1))
      .subscribe(() => void this.#load());
  }

  async #load() {
    const eventId = this.eventId() ?? 0;
    try {
      this.imageData = await (this.inQueue()
        ? this.#thumbnails.getImageInQueue(eventId)
        : this.#thumbnails.eventmediaService.getImageByEventId(eventId));
    } catch (error) {
      // Dropping an earlier picture makes the projected content show. Only direct loads are
      // logged; a failure in the queue stays quiet.
      this.imageData = null;
      if (!this.inQueue()) console.error("Banner:", error);
    }
    this.loader = false;
  }
}
