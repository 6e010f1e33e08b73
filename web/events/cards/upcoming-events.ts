import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventActions } from "./event-actions.ts";
import type { CardFace } from "./event-card.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "upcoming-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards],
  template: `
    <h2>Upcoming Events</h2>
    <event-cards [events]="upcomingEvent" [faceOf]="faceOf" (deleted)="remove($event)">
      <b>No upcoming events!</b>
      <span class="muted">Events that you create for later days appear here</span>
    </event-cards>
  `,
  styleUrl: "./cards.css",
})
export class UpcomingEventsComponent {
  readonly #actions = inject(EventActions);
  upcomingEvent: EventRecord[] = [];

  @Input({ required: true }) set refreshEvents(events: EventRecord[]) {
    this.upcomingEvent = events;
  }

  faceOf = (event: EventRecord): CardFace =>
    this.#actions.isAttendeeCard(event)
      ? { badge: "Registered", entry: "Join", enter: () => this.#actions.joinAsAttendee(event), hasLink: false }
      : {
          hasMenu: true,
          entry: isOn(event.isTournamentMode) ? "Start Event" : "Start",
          enter: () => this.#actions.startEvent(event),
          hasLink: !isOn(event.isTournamentMode) && !isOn(event.isMakeitPrivate),
        };

  /** The card goes at once, the dashboard's own list with its next load. */
  remove(deleted: EventRecord) {
    this.upcomingEvent = this.upcomingEvent.filter((event) => event.eventId !== deleted.eventId);
  }
}
