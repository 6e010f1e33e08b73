/*
 * Draws a day's events as rows, or a note when there are none. What a row offers follows from
 * whose event it is and whether it is over. On the dashboard, an own event has Start or
 * Reschedule, and someone else's has Join until it is over; in a room, neither is shown. The menu
 * appears in both places, except for someone else's event that is over.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { clock } from "../../core/dates/clock.ts";
import { LongList } from "../../core/long-list.ts";
import { EventActions } from "../cards/event-actions.ts";
import { EventMenu } from "../cards/event-menu.ts";
import { lifeOf } from "../cards/event-times.ts";
import { EventTimes } from "../cards/event-times-line.ts";

/** A calendar's events of one day, in rows. */
@Component({
  selector: "calendar-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventMenu, LongList, EventTimes, MatButton, MatIcon, MatTooltip],
  template: `
    @if (calendarEvent.length) {
      <div [longList]="calendarEvent" #list="longList" [itemHeight]="56">
        @for (event of list.shown; track event.eventId) {
          <div class="row" role="listitem">
            @let own = isOn(event.isOwnEvent);
            @let life = lifeOf(event);
            <div class="grow">
              <b class="cut" [matTooltip]="event.eventName ?? ''" matTooltipPosition="above">{{ event.eventName }}</b>
              <event-times class="muted" [event]="event" [day]="day" />
            </div>
            @if (isDashboard && own) {
              <button [matButton]="life === 'on' ? 'tonal' : 'text'" class="vimo-small" (click)="startEvent(event)">
                {{ life === "over" ? "Reschedule" : "Start" }}
              </button>
            } @else if (isDashboard && life !== "over") {
              <button
                [matButton]="life === 'on' ? 'tonal' : 'text'"
                class="vimo-small"
                (click)="actions.joinEvent(event)"
              >
                Join
              </button>
            }
            @if (own || life !== "over") {
              <event-menu [event]="event" [own]="own" [isInRoom]="!isDashboard" />
            }
          </div>
        }
      </div>
    } @else {
      <div class="empty">
        <span class="art"><mat-icon>event_available</mat-icon></span>
        <b>No events on this day</b>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .row {
      display: flex;
      align-items: center;
      gap: 4px;
      border-bottom: 1px solid var(--mat-sys-outline-variant);
    }
    b {
      display: block;
      font: var(--mat-sys-title-small);
    }
    event-times {
      font: var(--mat-sys-body-small);
      white-space: normal; /* days and hours of a long event take two lines */
    }
  `,
})
export class CalendarEvents {
  /**
   * Public, as the template's Join button calls it directly.
   */
  readonly actions = inject(EventActions);
  readonly isOn = isOn;
  calendarEvent: EventRecord[] = [];

  /**
   * Replaces the list as a whole. The template tracks rows by eventId, so a row whose id comes
   * again keeps its element, and ids must not repeat within one list.
   */
  @Input({ required: true }) set refreshEvents(events: EventRecord[]) {
    this.calendarEvent = events;
  }
  /** The day that is listed. Events that begin on another one say so. */
  @Input() day: Date | null = null;
  /** False in a room, where events are neither started nor joined. */
  @Input() isDashboard = true;

  /**
   * Within the arrow, lifeOf is the imported function, as the field could only be reached through
   * this. It takes the time at each call, so a redraw can turn an event from on to over.
   */
  lifeOf = (event: EventRecord) => lifeOf(event, clock.now());

  /**
   * Serves both Start and Reschedule, and judges the event anew at the press instead of by the
   * button's words. An event that ran out after the last redraw can so be rescheduled, not
   * started.
   */
  startEvent(event: EventRecord) {
    return this.actions.isEventExpired(event)
      ? this.actions.editReScheduleEvent(event, "reSchedule")
      : this.actions.startEvent(event);
  }
}
