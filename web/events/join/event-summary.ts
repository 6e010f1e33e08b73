/*
 * Shows an event that the parent hands in. Name, start and host come straight from the record and
 * are drawn at once, while the picture needs a request of its own. That request starts in
 * ngOnInit, and the img element appears when its answer fills banner.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnInit } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { eventImagePath, noBanner } from "../../../protocol/rest/event-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { EventTimes } from "../cards/event-times-line.ts";

/** The event that somebody is about to enter: banner, name, host, and the time by their own clock. */
@Component({
  selector: "event-summary",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventTimes, MatIcon],
  template: `
    @if (banner) {
      <img [src]="banner" alt="" />
    }
    <h2>{{ event.eventName }}</h2>
    @if (event.startTime) {
      <p>
        <mat-icon>schedule</mat-icon>
        <span>{{ formatInstant(event.startTime, "EEE, MMM d") }}, <event-times hasZone [event]="event" /></span>
      </p>
    }
    @if (event.hostName) {
      <p><mat-icon>person</mat-icon>{{ event.hostName }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 4px;
      overflow-wrap: anywhere;
    }
    img {
      width: 100%;
      aspect-ratio: 16 / 9;
      margin-bottom: var(--vimo-space-2);
      border-radius: var(--mat-sys-corner-small);
      object-fit: cover;
    }
    h2 {
      font: var(--mat-sys-title-large);
    }
    p {
      display: flex;
      align-items: center;
      gap: 6px;
      color: var(--mat-sys-on-surface-variant);
      --vimo-icon: 16px;
    }
  `,
})
export class EventSummary implements OnInit {
  readonly #appState = inject(AppState);
  readonly #eventRemote = inject(EventRemote);
  @Input({ required: true }) event!: EventRecord;
  banner = "";
  readonly formatInstant = formatInstant;

  async ngOnInit() {
    // A record without an id still sends the request, with 0 in its place.
    const id = this.event.eventId ?? 0;
    // A failed lookup ends like an event without a picture: banner stays empty and the rest of the
    // summary is unaffected.
    const name = await this.#eventRemote.getImagePathByEventId(id).catch(() => noBanner);
    // The id is a folder in the address: for event 12 and the name "a.png" it ends in "12/a.png",
    // after RestUrl and eventImagePath.
    if (name !== noBanner) this.banner = `${this.#appState.RestUrl}${eventImagePath}${String(id)}/${name}`;
  }
}
