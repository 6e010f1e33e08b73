/*
 * Shows one instant as a day and a time in the host's time zone and tells the parent when the host
 * chooses another. The instant itself belongs to the parent: "at" comes in, "picked" goes out, and
 * the fields follow when "at" changes. Typed and picked times both pass through takeTyped, days
 * through pickDay, and both end in #pick, which joins day and time into an instant. Input that
 * can't be understood emits nothing and sets a flag, which the parent reads as isWrong.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from "@angular/core";
import { toSignal } from "@angular/core/rxjs-interop";
import { FormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatDatepickerModule } from "@angular/material/datepicker";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatTimepicker } from "@angular/material/timepicker";
import { MatTooltip } from "@angular/material/tooltip";
import { map } from "rxjs";
import { AppState } from "../../core/app-state.ts";
import { dayOf } from "../../core/dates/days.ts";
import { formatInstant, instantIn, timePattern } from "../../core/dates/format.ts";
import { chosenZone } from "../../core/dates/zone.ts";
import { errorWhile } from "../../events/create/error-while.ts";
import { PickTime } from "../../events/create/pick-time.ts";
import { getTimeString, normalizeTimeInput } from "../../events/create/time-text.ts";

/** A point in time as a day and a time by the host's clocks: typed, or picked from a calendar and a list. */
@Component({
  selector: "moment-fields",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FormsModule,
    MatDatepickerModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatTimepicker,
    MatTooltip,
    PickTime,
  ],
  styles: ":host { display: contents; }",
  template: `
    <mat-form-field>
      <mat-label [matTooltip]="hint()">{{ dayLabel() }}</mat-label>
      <input
        matInput
        autocomplete="off"
        [matDatepicker]="calendar"
        [min]="firstDay()"
        [disabled]="!!lock()"
        [ngModel]="day()"
        [ngModelOptions]="{ standalone: true }"
        [errorStateMatcher]="dayErrors"
        (dateChange)="pickDay($event.value)"
      />
      <mat-datepicker-toggle matIconSuffix [for]="calendar" [aria-label]="'Open ' + dayLabel() + ' picker'">
        <mat-icon matDatepickerToggleIcon>calendar_today</mat-icon>
      </mat-datepicker-toggle>
      <mat-datepicker #calendar />
      @if (lock()) {
        <mat-hint>{{ lock() }}</mat-hint>
      }
      <mat-error>There is no such day</mat-error>
    </mat-form-field>
    <mat-form-field>
      <mat-label>{{ timeLabel() }}</mat-label>
      <input
        matInput
        autocomplete="off"
        [placeholder]="has24Hours ? '00:00' : 'hh:mm AM'"
        [disabled]="!!lock()"
        [ngModel]="typed ?? time"
        [ngModelOptions]="{ standalone: true }"
        [errorStateMatcher]="timeErrors"
        [pickTime]="times"
        [time]="clock"
        (ngModelChange)="typed = $event"
        (picked)="pickTime($event)"
        (blur)="takeTyped()"
        (keydown.enter)="takeTyped(); $event.preventDefault()"
      />
      <button
        matIconButton
        matIconSuffix
        type="button"
        [disabled]="!!lock()"
        [attr.aria-label]="'Open ' + timeLabel() + ' picker'"
        (click)="times.open(); $event.stopPropagation()"
      >
        <mat-icon>schedule</mat-icon>
      </button>
      <mat-timepicker #times interval="15min" />
      <mat-error>{{ error() || "Enter a time such as " + (has24Hours ? "14:30" : "02:30 PM") }}</mat-error>
    </mat-form-field>
  `,
})
export class MomentFields {
  readonly #appState = inject(AppState);
  readonly dayLabel = input.required<string>();
  readonly timeLabel = input.required<string>();
  readonly hint = input("");
  readonly at = input.required<number>();
  /**
   * The default of 0 is the start of 1970, which in practice leaves all days open.
   */
  readonly earliest = input(0);
  /** Why it can't be changed. */
  readonly lock = input("");
  /** What is wrong with it compared with other times. */
  readonly error = input("");
  readonly picked = output<number>();

  /** The time zone, which another window may change while these fields are open. */
  readonly #zone = toSignal(this.#appState.zoneChange.pipe(map(chosenZone)), { initialValue: chosenZone() });
  /**
   * Computed from both signals, so the day shown moves along when the zone changes, even if the
   * instant doesn't.
   */
  readonly day = computed(() => dayOf(this.at(), this.#zone()));
  readonly firstDay = computed(() => dayOf(this.earliest(), this.#zone()));
  /** What was typed and isn't a time yet. */
  typed: string | null = null;
  #isNoTime = false;
  #isNoDay = false;
  readonly dayErrors = errorWhile(() => this.#isNoDay);
  /**
   * A time can be wrong by itself or compared with others, and the field is marked for both.
   */
  readonly timeErrors = errorWhile(() => this.#isNoTime || this.error() !== "");

  /**
   * Leaves out the error that the parent passed in, as the parent knows of that one and counts it
   * itself.
   */
  get isWrong() {
    return this.#isNoDay || this.#isNoTime;
  }
  get has24Hours() {
    return timePattern(this.#appState.UserPreference) === "HH:mm";
  }
  get time() {
    return formatInstant(this.at(), timePattern(this.#appState.UserPreference));
  }
  /**
   * The time in 24 hours whatever the host prefers, as the picker and instantIn get it in this one
   * form.
   */
  get clock() {
    return formatInstant(this.at(), "HH:mm");
  }

  pickDay(day: Date | null) {
    // An empty or impossible day arrives as null. The instant then stays as it was, and the field
    // is marked.
    this.#isNoDay = !day;
    // A new day keeps the time: 14:30 on Monday becomes 14:30 on Tuesday.
    if (day) this.#pick(day, this.clock);
  }

  pickTime(picked: Date) {
    // Goes through the typed text, which also clears the mark of an earlier wrong time.
    this.typed = getTimeString(picked);
    this.takeTyped();
  }

  takeTyped() {
    // Enter and leaving the field both call this. After the first has taken the text, the second
    // finds null and does nothing.
    if (this.typed === null) return;
    const time = normalizeTimeInput(this.typed);
    // Wrong text stays in "typed", so the host can correct it instead of seeing the old time
    // again.
    this.#isNoTime = !time;
    if (!time) return;
    // With null the field shows the formatted time again, so "typed" has to be cleared once it is
    // taken.
    this.typed = null;
    this.#pick(this.day(), time);
  }

  #pick(day: Date, time: string) {
    const instant = instantIn(this.#appState.UserPreference.timeZone, day, time);
    // Confirming the same time again emits nothing, so the parent doesn't plan anew or show its
    // messages without a change.
    if (instant !== this.at()) this.picked.emit(instant);
  }
}
