import { addDays, format, getDaysInMonth } from "date-fns";
import { dayOf } from "../../core/dates/days.ts";

export interface MonthOfYear {
  /** 1 to 12. */
  month: number;
  year: number;
}

/** What a day of the calendar has: my own events, or invitations. */
export interface DayMarks {
  myE: boolean;
  invE: boolean;
}

/** A month's days by weeks from Sunday; null for days of the months around it. */
export function weeksOf({ month, year }: MonthOfYear): (Date | null)[][] {
  const first = new Date(year, month - 1, 1);
  const cells: (Date | null)[] = Array.from({ length: first.getDay() }, () => null);
  for (let day = 1; day <= getDaysInMonth(first); day++) cells.push(new Date(year, month - 1, day));
  while (cells.length % 7) cells.push(null);
  return Array.from({ length: cells.length / 7 }, (_, week) => cells.slice(week * 7, week * 7 + 7));
}

export const monthOf = (date: Date): MonthOfYear => ({ month: date.getMonth() + 1, year: date.getFullYear() });

export const shiftMonth = ({ month, year }: MonthOfYear, by: number) => monthOf(new Date(year, month - 1 + by, 1));

/** Marks by day of the month, by the user's clock. `dots` has them by instant (milliseconds as text). */
export function marksByDay(dots: Record<string, Partial<DayMarks>>): Map<number, DayMarks> {
  const days = new Map<number, DayMarks>();
  for (const [instant, { myE, invE }] of Object.entries(dots)) {
    const day = dayOf(Number(instant)).getDate();
    const known = days.get(day);
    days.set(day, { myE: !!(known?.myE || myE), invE: !!(known?.invE || invE) });
  }
  return days;
}

/** The day that a quick button of the calendar chooses. "2day" lists today and tomorrow. */
export const dayOfRange = (range: string, today: Date) => (range === "tomorrow" ? addDays(today, 1) : today);

export const spokenDay = (date: Date, marks: DayMarks | undefined) =>
  [
    format(date, "EEEE, MMMM d"),
    ...(marks?.myE ? ["your own event"] : []),
    ...(marks?.invE ? ["an invitation"] : []),
  ].join(", ");
