import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { CardFaces } from "./card-faces.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "invitation-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards],
  template: `
    <event-cards [events]="myInvitations" [faceOf]="faceOf.invited">
      <b>No invitations!</b>
      <span class="muted">Events that others invite you to appear here</span>
    </event-cards>
  `,
})
export class InvitationEventsComponent {
  readonly faceOf = inject(CardFaces);
  myInvitations: EventRecord[] = [];

  @Input({ required: true }) set myInv(invitations: EventRecord[]) {
    this.myInvitations = invitations;
  }
}
