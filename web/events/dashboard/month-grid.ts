/*
 * Holds the month on view as rows of days, and handles the keys that move between them. The parent
 * owns both the selected day and the month: step only emits the month wanted, and the grid changes
 * when that month comes back through shown. An arrow key that leaves the month therefore asks for
 * the other one first, and focuses the day after it is drawn.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { addDays, format, isSameDay } from "date-fns";
import { clock } from "../../core/dates/clock.ts";
import { dayOf } from "../../core/dates/days.ts";
import { Named } from "../../core/look/named.ts";
import { type DayMarks, type MonthOfYear, monthOf, shiftMonth, spokenDay, weeksOf } from "./month.ts";

/**
 * Days to move by key; up and down go a whole week, which is one row.
 */
const daysAway: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** A calendar's month, with marks under its days. */
@Component({
  selector: "month-grid",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, Named],
  templateUrl: "./month-grid.html",
  styleUrl: "./month-grid.css",
})
export class MonthGrid {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef);

  @Input({ required: true }) selected!: Date;
  @Input({ required: true }) set shown(shown: MonthOfYear) {
    // The month starts as the current one while weeks is still empty. Without the check of its
    // length, being given the current month first would leave the grid without days.
    if (shown.month === this.month.month && shown.year === this.month.year && this.weeks.length) return;
    this.month = shown;
    this.weeks = weeksOf(shown);
  }
  @Input() marks = new Map<number, DayMarks>();
  @Output() readonly picked = new EventEmitter<Date>();
  @Output() readonly monthChange = new EventEmitter<MonthOfYear>();

  month = monthOf(dayOf(clock.now()));
  weeks: (Date | null)[][] = [];
  readonly weekdays = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
  readonly months = Array.from({ length: 12 }, (_, month) => format(new Date(2000, month, 1), "MMMM"));
  /**
   * Five years either side of the current one, so 2026 gives 2021 to 2031.
   */
  readonly years = Array.from({ length: 11 }, (_, year) => this.today.getFullYear() - 5 + year);
  readonly isSameDay = isSameDay;
  readonly spokenDay = spokenDay;

  get title() {
    // The names count from 0 and the month from 1, so month 5 reads index 4, May.
    return this.months[this.month.month - 1] ?? "";
  }

  get today() {
    return dayOf(clock.now());
  }

  /** Whether the Tab key leads to this day: only to the selected one, or else the first. */
  takesFocus(day: Date) {
    const { month, year } = monthOf(this.selected);
    // With 14 May selected, May gives the focus to the 14th and June to the 1st, so one day of a
    // month can be reached by Tab.
    return month === this.month.month && year === this.month.year ? isSameDay(day, this.selected) : day.getDate() === 1;
  }

  step(by: number) {
    this.monthChange.emit(shiftMonth(this.month, by));
  }

  moveFocus(event: KeyboardEvent, day: Date) {
    const by = daysAway[event.key];
    // Other keys have no entry and keep what the browser does with them.
    if (!by) return;
    event.preventDefault();
    const next = addDays(day, by);
    // The sign turns a week's move into one month. Down from 28 May leads to 4 June: step(1) is
    // asked for, then day 4 gets the focus.
    if (next.getMonth() !== day.getMonth()) this.step(Math.sign(by));
    // After the other month is drawn.
    setTimeout(() =>
      this.#element.nativeElement.querySelector<HTMLElement>(`[data-day="${String(next.getDate())}"]`)?.focus(),
    );
  }
}
