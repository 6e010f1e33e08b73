import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { CardGrid } from "./card-grid.ts";
import { EventActions } from "./event-actions.ts";
import { EventCard } from "./event-card.ts";
import { timeLine } from "./event-times.ts";

@Component({
  selector: "invitation-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CardGrid, EventCard, MatButton, MatIcon],
  template: `
    @if (myInvitations.length) {
      <div [cardGrid]="myInvitations" #grid="cardGrid">
        @for (event of grid.shown; track event.eventId) {
          @let presenter = actions.isInvitedPresenter(event);
          <event-card
            class="card"
            role="listitem"
            [event]="event"
            [index]="grid.placeOf($index)"
            [datePattern]="presenter ? 'EEE, MMM d' : 'MMM d, y'"
            [badge]="presenter ? 'Presenter' : ''"
          >
            <span ngProjectAs="event-times" class="num">{{ timeLine(event, "HH:mm") }}</span>
            <button matButton="tonal" class="vimo-small" (click)="actions.joinEvent(event)">
              <mat-icon>videocam</mat-icon>{{ presenter ? "Join Event" : "Join" }}
            </button>
            @if (presenter || !isOn(event.isMakeitPrivate)) {
              <button matButton="outlined" class="vimo-small" (click)="actions.copy(event)">
                <mat-icon>link</mat-icon>Copy Link
              </button>
            }
          </event-card>
        }
      </div>
    } @else {
      <div class="card empty">
        <span class="art"><mat-icon>mail</mat-icon></span>
        <b>No invitations!</b>
        <span class="muted">Events that others invite you to appear here</span>
      </div>
    }
  `,
  styleUrl: "./cards.css",
})
export class InvitationEventsComponent {
  readonly actions = inject(EventActions);
  readonly isOn = isOn;
  readonly timeLine = timeLine;
  myInvitations: EventRecord[] = [];

  @Input({ required: true }) set myInv(invitations: EventRecord[]) {
    this.myInvitations = invitations;
  }
}
