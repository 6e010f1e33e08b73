/*
 * Shows the invitations of the user as cards, with the face for invited events. When there are
 * none, the text depends on the user: one whose email is known to be unverified is asked to verify
 * it, and anybody else reads that there are no invitations.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { VerifyEmail } from "../../account/profile/verify-email.ts";
import { AppState } from "../../core/app-state.ts";
import { CardFaces } from "./card-faces.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "invitation-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards, VerifyEmail],
  template: `
    <event-cards [events]="myInvitations" [faceOf]="faceOf.invited">
      @if (appState.CurrentUser?.isEmailVerify === false) {
        <b>Verify {{ appState.CurrentUser?.email }} to see your invitations.</b>
        <verify-email />
      } @else {
        <b>No invitations!</b>
        <span class="muted">Invitations from others appear here</span>
      }
    </event-cards>
  `,
})
export class InvitationEventsComponent {
  readonly appState = inject(AppState);
  /**
   * The template hands over faceOf.invited without its object, so that function must not count on
   * being called as a method of CardFaces.
   */
  readonly faceOf = inject(CardFaces);
  myInvitations: EventRecord[] = [];

  @Input({ required: true }) set myInv(invitations: EventRecord[]) {
    // Keeps the parent's own array, not a copy.
    this.myInvitations = invitations;
  }
}
