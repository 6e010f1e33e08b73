import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventActions } from "./event-actions.ts";

/** The three dots of an event: what its host can do with it. */
@Component({
  selector: "event-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDivider, MatIcon, MatIconButton, MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger],
  template: `
    <button
      matIconButton
      class="vimo-small"
      type="button"
      [matMenuTriggerFor]="menu"
      [attr.aria-label]="'More actions for ' + event.eventName"
    >
      <mat-icon>more_vert</mat-icon>
    </button>
    <mat-menu #menu xPosition="before">
      <ng-template matMenuContent>
        @if (!ended) {
          <button mat-menu-item (click)="actions.copy(event)"><mat-icon>link</mat-icon>Copy Event Link</button>
        }
        @if (own && hasRequests) {
          <button mat-menu-item (click)="actions.openWatchPartyRsvp(event)">
            <mat-icon>how_to_reg</mat-icon>Requests to join
          </button>
        }
        @if (own && editable) {
          @if (ended) {
            <button mat-menu-item (click)="actions.editReScheduleEvent(event, 'reSchedule')">
              <mat-icon>event_repeat</mat-icon>Reschedule Event
            </button>
          } @else {
            <button mat-menu-item (click)="actions.editReScheduleEvent(event)">
              <mat-icon>edit</mat-icon>Edit Event
            </button>
          }
        }
        @if (own && ended) {
          <button mat-menu-item (click)="actions.openLog(event)"><mat-icon>group</mat-icon>View Log</button>
        }
        @if (own) {
          <mat-divider />
          <button mat-menu-item class="vimo-danger" (click)="delete()"><mat-icon>delete</mat-icon>Delete Event</button>
        }
      </ng-template>
    </mat-menu>
  `,
  styles: ":host { flex: none; margin-right: -8px; }",
})
export class EventMenu {
  readonly actions = inject(EventActions);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  @Input({ required: true }) event!: EventRecord;
  @Input() own = true;
  @Output() readonly deleted = new EventEmitter<EventRecord>();

  get ended() {
    return this.actions.isEventExpired(this.event);
  }

  get hasRequests() {
    return !this.ended && isOn(this.event.isMakeitPrivate);
  }

  get editable() {
    return !isOn(this.event.isPaid) && !isOn(this.event.isTournamentMode);
  }

  async delete() {
    if (!this.event.eventId || !(await this.actions.deleteEvent(this.event.eventId))) return;
    this.#focusNeighbour();
    this.deleted.emit(this.event);
  }

  /** The focus would go with the deleted event. */
  #focusNeighbour() {
    const place = this.#element.closest("li, [role=listitem]");
    const neighbour = place?.nextElementSibling ?? place?.previousElementSibling;
    neighbour?.querySelector<HTMLElement>("event-menu button")?.focus();
  }
}
