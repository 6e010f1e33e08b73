/*
 * Shows the user's upcoming events as cards, with a text for an empty list and, for a user whose
 * email is not verified, a way to verify it. The parent hands in the list through refreshEvents,
 * which replaces the one held here. When the cards report a deletion, remove takes that event out
 * of this component's list, so that it vanishes before the parent loads again.
 */
import { ChangeDetectionStrategy, Component, inject, Input, viewChild } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { VerifyEmail } from "../../account/profile/verify-email.ts";
import { AppState } from "../../core/app-state.ts";
import { CardFaces } from "./card-faces.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "upcoming-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards, VerifyEmail],
  template: `
    <h2>Upcoming Events</h2>
    <event-cards [events]="upcomingEvent" [faceOf]="faceOf.own" (deleted)="remove($event)">
      <b>No upcoming events!</b>
      <span class="muted">Events that you schedule appear here</span>
      @if (appState.CurrentUser?.isEmailVerify === false) {
        <span class="muted">
          Webinars that you registered for do, too, once you have verified {{ appState.CurrentUser?.email }}
        </span>
        <verify-email />
      }
    </event-cards>
  `,
  styleUrl: "./cards.css",
})
export class UpcomingEventsComponent {
  readonly appState = inject(AppState);
  readonly faceOf = inject(CardFaces);
  readonly cards = viewChild.required(EventCards);
  upcomingEvent: EventRecord[] = [];

  @Input({ required: true }) set refreshEvents(events: EventRecord[]) {
    this.upcomingEvent = events;
  }

  /** Removes a card at once. The dashboard's own list follows with its next load. */
  remove(deleted: EventRecord) {
    // Assigns a new array instead of splicing, so the array that the parent passed in stays as it
    // was.
    this.upcomingEvent = this.upcomingEvent.filter((event) => event.eventId !== deleted.eventId);
  }
}
