import { booleanAttribute, ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { isSameDay } from "date-fns";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { dayOf } from "../../core/dates/days.ts";
import { formatInstant, timePattern } from "../../core/dates/format.ts";
import { chosenZone } from "../../core/dates/zone.ts";
import { zoneLabel } from "../create/event-times.ts";
import { dayPattern, startOf, timeLine } from "./event-times.ts";

/** Start and end of an event, in the user's 12 or 24 hours. */
@Component({
  selector: "event-times",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: "{{ line }}",
  styles: ":host { font-variant-numeric: tabular-nums; white-space: nowrap; }",
})
export class EventTimes {
  readonly #appState = inject(AppState);
  @Input({ required: true }) event!: Pick<EventRecord, "startTime" | "endTime">;
  /** The day under which the event is listed. */
  @Input() day: Date | null = null;
  /** Whether to name the zone, for people who have read other times elsewhere. */
  @Input({ transform: booleanAttribute }) hasZone = false;

  get line() {
    const line = timeLine(this.event, timePattern(this.#appState.UserPreference));
    const start = startOf(this.event);
    if (this.hasZone) return `${line} ${zoneLabel(chosenZone(), start)}`;
    const startDay = dayOf(start);
    if (!this.day || isSameDay(startDay, this.day)) return line;
    return `${formatInstant(start, dayPattern(Number(startDay), Number(this.day)))}, ${line}`;
  }
}
