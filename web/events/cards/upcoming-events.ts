import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { CardGrid } from "./card-grid.ts";
import { EventActions } from "./event-actions.ts";
import { EventCard } from "./event-card.ts";
import { EventMenu } from "./event-menu.ts";
import { EventTimes } from "./event-times-line.ts";

@Component({
  selector: "upcoming-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CardGrid, EventCard, EventMenu, EventTimes, MatButton, MatIcon],
  template: `
    <h2>Upcoming Events</h2>
    @if (upcomingEvent.length) {
      <div [cardGrid]="upcomingEvent" #grid="cardGrid">
        @for (event of grid.shown; track event.eventId) {
          @let attendee = actions.isAttendeeCard(event);
          <event-card
            class="card"
            role="listitem"
            [event]="event"
            [index]="grid.placeOf($index)"
            [badge]="attendee ? 'Registered' : ''"
          >
            @if (!attendee) {
              <event-menu ngProjectAs="event-menu" [event]="event" (deleted)="remove($event)" />
            }
            <event-times ngProjectAs="event-times" [event]="event" />
            @if (isOn(event.isTournamentMode)) {
              <button matButton="tonal" class="vimo-small" (click)="actions.startEvent(event)">Start Event</button>
            } @else if (attendee) {
              <button matButton="tonal" class="vimo-small" (click)="actions.joinAsAttendee(event)">
                <mat-icon>videocam</mat-icon>Join
              </button>
            } @else {
              <button matButton="tonal" class="vimo-small" (click)="actions.startEvent(event)">
                <mat-icon>videocam</mat-icon>Start
              </button>
              @if (!isOn(event.isMakeitPrivate)) {
                <button matButton="outlined" class="vimo-small" (click)="actions.copy(event)">
                  <mat-icon>link</mat-icon>Copy Link
                </button>
              }
            }
          </event-card>
        }
      </div>
    } @else {
      <div class="card empty">
        <span class="art"><mat-icon>event_upcoming</mat-icon></span>
        <b>No upcoming events!</b>
        <span class="muted">Events that you create for later days appear here</span>
      </div>
    }
  `,
  styleUrl: "./cards.css",
})
export class UpcomingEventsComponent {
  readonly actions = inject(EventActions);
  readonly isOn = isOn;
  upcomingEvent: EventRecord[] = [];

  @Input({ required: true }) set refreshEvents(events: EventRecord[]) {
    this.upcomingEvent = events;
  }

  /** The card goes at once, the dashboard's own list with its next load. */
  remove(deleted: EventRecord) {
    this.upcomingEvent = this.upcomingEvent.filter((event) => event.eventId !== deleted.eventId);
  }
}
