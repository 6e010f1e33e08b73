/*
 * Describes the start and the end of an event as two entries of the same shape, which join the
 * state and handlers of EventDates with the time controls of EventForm. Both services come from an
 * injector further up, so this component shares them with the rest of the form, while the date
 * adapter and formats are provided here and hold for it and its children only.
 */
import { ChangeDetectionStrategy, Component, inject, input } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { DateAdapter, MAT_DATE_FORMATS } from "@angular/material/core";
import { MatDatepickerModule } from "@angular/material/datepicker";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatTimepicker } from "@angular/material/timepicker";
import { preferredDateFormats, PreferredDateAdapter } from "../../core/dates/preferred-date-adapter.ts";
import { errorWhile } from "./error-while.ts";
import { EventDates } from "./event-dates.ts";
import { EventForm } from "./event-form.ts";
import { PickTime } from "./pick-time.ts";

/** The event's start and end: typed, or picked from a calendar and a list of times. */
@Component({
  selector: "date-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    MatDatepickerModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatTimepicker,
    PickTime,
  ],
  providers: [
    { provide: DateAdapter, useClass: PreferredDateAdapter },
    { provide: MAT_DATE_FORMATS, useValue: preferredDateFormats },
  ],
  templateUrl: "./date-fields.html",
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1.2fr) minmax(0, 1fr);
      gap: 18px 12px;
    }
  `,
})
export class DateFields {
  readonly dates = inject(EventDates);
  /** Whether the end is chosen here. Otherwise the event's length is, elsewhere. */
  readonly hasEnd = input(true);
  /**
   * Must stand above the entries below, whose initializer reads it; fields are set in the order
   * they are written.
   */
  readonly #times = inject(EventForm).controls;

  /**
   * Days and errors are wrapped in functions to be read afresh at each call. The time handlers are
   * bare references taken at construction, so they must not depend on being called on the service.
   * The constant assertion keeps the text entries as literal types instead of plain strings.
   */
  readonly moments = [
    {
      name: "Start",
      // The start's day is kept in todayDate, whatever the current date is.
      day: () => this.dates.todayDate,
      firstDay: () => this.dates.minDate,
      // The day is null when the field is emptied or its text is no date; it is passed on as it
      // is.
      pickDay: (day: Date | null) => {
        this.dates.onStartDateChange(day);
      },
      text: "startTimeInputValue",
      time: this.#times.startime,
      pickTime: this.dates.onStartTimeChange,
      commitText: this.dates.onStartTimeInputCommit,
      // Errors of the day and of the time are kept apart, each with its own matcher, so one field
      // can be marked without the other.
      dayError: () => this.dates.startDayError,
      dayErrors: errorWhile(() => !!this.dates.startDayError),
      timeError: () => this.dates.startError,
      errors: errorWhile(() => !!this.dates.startError),
    },
    {
      name: "End",
      day: () => this.dates.endDate,
      // The end's first day is the day chosen as the start: with a start on 10 May it is 10 May,
      // and it moves along when the start does.
      firstDay: () => this.dates.todayDate,
      pickDay: (day: Date | null) => {
        this.dates.onEndDateChange(day);
      },
      text: "endTimeInputValue",
      time: this.#times.endtime,
      pickTime: this.dates.onEndTimeChange,
      commitText: this.dates.onEndTimeInputCommit,
      dayError: () => this.dates.endDayError,
      dayErrors: errorWhile(() => !!this.dates.endDayError),
      timeError: () => this.dates.endError,
      errors: errorWhile(() => !!this.dates.endError),
    },
  ] as const;
}
