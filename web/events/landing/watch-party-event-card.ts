/*
 * Shows one found event as a card with a picture, its name, its day and times, and at most one
 * button. A highlights link comes first and is split at its slashes, so that each part becomes a
 * route segment of its own. Without one, a live event gets the button to its room, and other
 * events get no button. The getters work everything out from the two inputs whenever the template
 * asks, so new inputs need no further step here.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RouterLink } from "@angular/router";
import type { EventSearchHit } from "../../../protocol/rest/event-list-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { roomAddress } from "../cards/event-links.ts";
import { startOf } from "../cards/event-times.ts";
import { EventTimes } from "../cards/event-times-line.ts";
import { EventMedia } from "../create/event-media.ts";

/** Pictures for events without their own. */
const pictures = ["stadium", "stumps", "bat"];

/** An event that anybody may watch, recorded or live. */
@Component({
  selector: "watch-party-past-games-event-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventMedia, EventTimes, MatButton, MatIcon, RouterLink],
  template: `
    <event-media publicEvent inQueue [eventId]="event.eventId">
      <img [src]="picture" alt="" />
    </event-media>
    <div class="text">
      <div class="grow">
        <h3 class="cut" [title]="event.eventName ?? ''">{{ event.eventName }}</h3>
        <p class="cut">{{ date }} · <event-times [event]="event" /></p>
      </div>
      @if (data.highlightlink; as link) {
        <a matButton="tonal" class="vimo-small" [routerLink]="['/highlights', ...link.split('/')]">
          <mat-icon class="fill">bolt</mat-icon>Highlights
        </a>
      } @else if (isLive) {
        <a matButton="tonal" class="vimo-small" [routerLink]="entry.path" [queryParams]="entry.queryParams">
          <mat-icon class="fill">play_arrow</mat-icon>Watch Live
        </a>
      }
    </div>
  `,
  styleUrl: "./watch-party-event-card.css",
})
export class WatchPartyEventCardComponent {
  readonly #appState = inject(AppState);
  @Input({ required: true }) data!: EventSearchHit;
  @Input({ required: true }) isLive = false;

  get event() {
    return this.data.event;
  }

  get picture() {
    // The remainder keeps the index within the list and gives an event the same picture each time:
    // id 7 with three pictures gives 1, "stumps". An event without an id counts as 0 and gets
    // "stadium".
    return `/assets/image/cricket/${pictures[(this.event.eventId ?? 0) % pictures.length] ?? ""}.svg`;
  }

  get date() {
    return formatInstant(startOf(this.event), "EEE, MMM d");
  }

  /** The link to it. Guests are asked for their name on the way. */
  get entry() {
    const { path, queryParams } = roomAddress(this.event);
    // For a guest "/room/abc" becomes "/home/abc", while the query parameters stay the same. A
    // path without "/room/" passes unchanged.
    return { path: this.#appState.CurrentUser ? path : path.replace("/room/", "/home/"), queryParams };
  }
}
