import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { timePattern } from "../../core/dates/format.ts";
import { timeLine } from "./event-times.ts";

/** Start and end of an event, in the user's 12 or 24 hours. */
@Component({
  selector: "event-times",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: "{{ line }}",
  styles: ":host { font-variant-numeric: tabular-nums; white-space: nowrap; }",
})
export class EventTimes {
  readonly #appState = inject(AppState);
  @Input({ required: true }) event!: EventRecord;

  get line() {
    return timeLine(this.event, timePattern(this.#appState.UserPreference));
  }
}
