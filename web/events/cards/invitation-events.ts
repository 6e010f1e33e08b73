import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { openProfile } from "../../account/profile/open-profile.ts";
import { AppState } from "../../core/app-state.ts";
import { CardFaces } from "./card-faces.ts";
import { EventCards } from "./event-cards.ts";

@Component({
  selector: "invitation-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventCards, MatButton],
  template: `
    <event-cards [events]="myInvitations" [faceOf]="faceOf.invited">
      @if (appState.CurrentUser?.isEmailVerify === false) {
        <b>Is {{ appState.CurrentUser?.email }} yours?</b>
        <span class="muted">Invitations to it appear here when a code has shown that</span>
        <button matButton="tonal" class="vimo-small" (click)="openProfile(dialog)">Verify Email</button>
      } @else {
        <b>No invitations!</b>
        <span class="muted">Events that others invite you to appear here</span>
      }
    </event-cards>
  `,
})
export class InvitationEventsComponent {
  readonly appState = inject(AppState);
  readonly dialog = inject(MatDialog);
  readonly faceOf = inject(CardFaces);
  readonly openProfile = openProfile;
  myInvitations: EventRecord[] = [];

  @Input({ required: true }) set myInv(invitations: EventRecord[]) {
    this.myInvitations = invitations;
  }
}
