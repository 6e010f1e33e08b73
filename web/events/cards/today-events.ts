import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { isOn } from "../../../protocol/enumerations.ts";
import { type EventRecord, isTournament } from "../../../protocol/event-record.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { tintOf } from "./card-tints.ts";
import { EventActions } from "./event-actions.ts";
import { EventMenu } from "./event-menu.ts";
import { EventTimes } from "./event-times-line.ts";

const page = 20;

/** Today's events side by side: a strip that scrolls by cards. */
@Component({
  selector: "today-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EventMenu, EventTimes, MatButton, MatIcon, MatTooltip],
  templateUrl: "./today-events.html",
  styleUrls: ["./cards.css", "./today-events.css"],
})
export class TodayEvents {
  readonly actions = inject(EventActions);
  readonly #dialog = inject(MatDialog);
  readonly isOn = isOn;
  readonly isTournament = isTournament;
  todayEvent: EventRecord[] = [];
  /** Other people's events of today to which the user is invited. */
  @Input() invitations: readonly EventRecord[] = [];
  @Output() readonly showInvitations = new EventEmitter<void>();
  /** How many cards are drawn. More are when one scrolls. */
  drawn = page;
  /** The event that is scrolled to. */
  @Input() newest?: EventRecord["eventId"];

  @Input({ required: true }) set refreshEvents(events: EventRecord[]) {
    this.todayEvent = events;
  }

  get mostDrawn() {
    return Math.max(this.drawn, 1 + this.todayEvent.findIndex(({ eventId }) => eventId === this.newest));
  }

  drawMore({ scrollLeft, scrollWidth, clientWidth }: HTMLElement) {
    if (this.drawn < this.todayEvent.length && scrollLeft + 3 * clientWidth > scrollWidth) this.drawn += page;
  }

  async viewAll() {
    const { TodayEventsTableDialog } = await import("./today-events-table-dialog.ts");
    const data = () => this.todayEvent;
    // Otherwise a phone would focus the first button, and show the list scrolled to it.
    openOnce(this.#dialog, TodayEventsTableDialog, { id: "today-events", width: "72rem", autoFocus: "dialog", data });
  }

  tintOf = ({ eventId, isTournamentMode }: EventRecord) => tintOf(eventId ?? 0, isOn(isTournamentMode));
}
