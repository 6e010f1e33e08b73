import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventActions } from "./event-actions.ts";
import type { CardFace } from "./event-card.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "invitation-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards],
  template: `
    <event-cards [events]="myInvitations" [faceOf]="faceOf">
      <b>No invitations!</b>
      <span class="muted">Events that others invite you to appear here</span>
    </event-cards>
  `,
})
export class InvitationEventsComponent {
  readonly #actions = inject(EventActions);
  myInvitations: EventRecord[] = [];

  @Input({ required: true }) set myInv(invitations: EventRecord[]) {
    this.myInvitations = invitations;
  }

  faceOf = (event: EventRecord): CardFace => ({
    clock: "HH:mm",
    enter: () => this.#actions.joinEvent(event),
    ...(this.#actions.isInvitedPresenter(event)
      ? { badge: "Presenter", entry: "Join Event", hasLink: true }
      : { datePattern: "MMM d, y", entry: "Join", hasLink: !isOn(event.isMakeitPrivate) }),
  });
}
