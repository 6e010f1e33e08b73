/*
 * Lays events out in rows of cards and draws those that LongList currently shows. The parent
 * supplies both the events and the function that picks a face for each, and hears of deletions, as
 * the list isn't changed here. A card's index is counted over the whole list, from the first row
 * shown, so its colour doesn't change with scrolling.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, viewChild } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { LongList } from "../../core/long-list.ts";
import type { CardFace } from "./card-faces.ts";
import { EventCard } from "./event-card.ts";

const gap = 14;
const narrowest = 238;

/** Events as cards, up to three side by side. Without any, the projected text shows. */
@Component({
  selector: "event-cards",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCard, LongList, MatIcon],
  template: `
    @if (events.length) {
      <div [longList]="events" #list="longList" [itemHeight]="150" [gap]="gap" [columnsOf]="columnsOf">
        @for (event of list.shown; track event.eventId) {
          <event-card
            role="listitem"
            [event]="event"
            [face]="faceOf(event)"
            [index]="list.first * list.columns + $index"
            (deleted)="deleted.emit($event)"
          />
        }
      </div>
    } @else {
      <div class="card empty">
        <span class="art"><mat-icon>calendar_today</mat-icon></span>
        <ng-content />
      </div>
    }
  `,
})
export class EventCards {
  @Input({ required: true }) events!: readonly EventRecord[];
  @Input({ required: true }) faceOf!: (event: EventRecord) => CardFace;
  @Output() readonly deleted = new EventEmitter<EventRecord>();
  /**
   * Undefined while there are no events, because the list is then not in the template.
   */
  readonly list = viewChild(LongList);
  readonly gap = gap;
  /**
   * Each column needs 238 pixels and a gap of 14, except that the last has no gap, hence the gap
   * added to the width. A width of 490 gives 504 / 252 = 2 columns, and 489 still gives 1.
   */
  readonly columnsOf = (width: number) => Math.min(3, Math.max(1, Math.floor((width + gap) / (narrowest + gap))));

  scrollTo(eventId: EventRecord["eventId"]) {
    const index = this.events.findIndex((event) => event.eventId === eventId);
    // The index is that in all events, not in those shown. An unknown id leaves the list where it
    // is.
    if (index >= 0) this.list()?.scrollTo(index);
  }
}
