/*
 * Shows the events that are over as cards and takes a deleted one away without waiting for the
 * parent. For this it keeps a list of its own, made anew whenever the input is set, and a deletion
 * changes that list only.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { PastEvent } from "../../../protocol/rest/event-list-calls.ts";
import { CardFaces } from "./card-faces.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "past-event",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards],
  template: `
    <event-cards [events]="allPastEvent" [faceOf]="faceOf.past" (deleted)="remove($event)">
      <b>No past events</b>
      <span class="muted">Events that you have hosted appear here</span>
    </event-cards>
  `,
})
export class PastEvents {
  readonly faceOf = inject(CardFaces);
  allPastEvent: EventRecord[] = [];

  @Input({ required: true }) set myPastEv(past: readonly PastEvent[]) {
    // The cards need plain events, so the status is folded into a copy of each. It comes after the
    // spread and so wins over a recordingStatus already in the event.
    this.allPastEvent = past.map(({ event, status }) => ({ ...event, recordingStatus: status }));
  }

  /** Removes a card at once. The dashboard's own list follows with its next load. */
  remove(deleted: EventRecord) {
    // Makes a new array, so the parent's list keeps the event. If the input is set again with it,
    // the card is back.
    this.allPastEvent = this.allPastEvent.filter((event) => event.eventId !== deleted.eventId);
  }
}
