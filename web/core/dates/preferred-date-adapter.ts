/*
 * Lets Material's pickers read and write dates by the user's preference. The formats below hold
 * the bare words "date" and "time", which `format` turns into a pattern at each call, so it
 * follows the preference of that moment. Formats given as objects go on to the native adapter.
 */
import { inject, Injectable } from "@angular/core";
import { type MatDateFormats, NativeDateAdapter } from "@angular/material/core";
import { addYears, format, parse } from "date-fns";
import { AppState } from "../app-state.ts";
import { inOurDigits } from "../typed-digits.ts";
import { clock } from "./clock.ts";
import { dayOf } from "./days.ts";
import { datePattern, timePattern } from "./format.ts";

/** Formats for Material's pickers, which show dates and times as the user prefers them. */
export const preferredDateFormats: MatDateFormats = {
  parse: { dateInput: "date", timeInput: "time" },
  display: {
    dateInput: "date",
    monthYearLabel: { year: "numeric", month: "short" },
    dateA11yLabel: { year: "numeric", month: "long", day: "numeric" },
    monthYearA11yLabel: { year: "numeric", month: "long" },
    timeInput: "time",
    timeOptionLabel: "time",
  },
};

@Injectable()
export class PreferredDateAdapter extends NativeDateAdapter {
  readonly #appState = inject(AppState);

  override today() {
    return dayOf(clock.now());
  }

  override parse(value: unknown) {
    if (typeof value !== "string" || !value.trim()) return null;
    // Each run of dashes, dots and spaces becomes one slash, so "3. 4. 24" is parsed as "3/4/24".
    const typed = inOurDigits(value)
      .trim()
      .replace(/[-. ]+/g, "/");
    const day = parse(typed, datePattern(this.#appState.UserPreference), new Date(2000, 0));
    // A year read as 24 becomes 2024. Text that doesn't fit gives an invalid date, whose NaN year
    // fails this comparison, so it is returned as it is, while empty input gave null.
    return day.getFullYear() < 100 ? addYears(day, 2000) : day;
  }

  override format(date: Date, displayFormat: object | string) {
    if (displayFormat === "date") return format(date, datePattern(this.#appState.UserPreference));
    if (displayFormat === "time") return format(date, timePattern(this.#appState.UserPreference));
    return super.format(date, displayFormat as object);
  }
}
