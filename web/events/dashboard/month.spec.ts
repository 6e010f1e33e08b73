/*
 * Checks the calendar's date arithmetic without drawing a calendar: how a month is cut into weeks,
 * how months cross years, how marks gather by day, and what "tomorrow" means. Dates are built in
 * local time, so the results hold in the time zone of the machine.
 */
import { describe, expect, it } from "vitest";
import { dayOfRange, marksByDay, shiftMonth, weeksOf } from "./month.ts";

describe("weeksOf", () => {
  // After the month come the number of rows, the index of the first day's cell and the number of
  // days. May 2026 starts on a Friday: 5 empty cells and 31 days need 36 places, so 6 rows.
  it.each([
    ["a month of six weeks", { month: 5, year: 2026 }, 6, 5, 31],
    ["a month of four weeks", { month: 2, year: 2026 }, 4, 0, 28],
    ["a leap year's February", { month: 2, year: 2028 }, 5, 2, 29],
  ])("%s", (_, month, weeks, firstWeekday, days) => {
    const rows = weeksOf(month);
    expect(rows).toHaveLength(weeks);
    expect(rows.every((row) => row.length === 7)).toBe(true);
    expect(rows.flat().findIndex(Boolean)).toBe(firstWeekday);
    expect(rows.flat().flatMap((day) => day?.getDate() ?? [])).toEqual(
      Array.from({ length: days }, (_, day) => day + 1),
    );
  });
});

it("shiftMonth crosses years", () => {
  expect(shiftMonth({ month: 12, year: 2026 }, 1)).toEqual({ month: 1, year: 2027 });
  expect(shiftMonth({ month: 1, year: 2026 }, -1)).toEqual({ month: 12, year: 2025 });
});

it("marksByDay joins what falls on one local day", () => {
  const at = (day: number, hour: number) => String(+new Date(2026, 4, day, hour));
  const marks = marksByDay({
    [at(14, 0)]: { myE: true, invE: false },
    [at(14, 23)]: { myE: false, invE: true },
    [at(15, 0)]: { invE: true },
  });
  expect(marks).toEqual(
    new Map([
      [14, { myE: true, invE: true }],
      [15, { myE: false, invE: true }],
    ]),
  );
});

it("tomorrow keeps the time of day", () => {
  expect(dayOfRange("tomorrow", new Date(2026, 4, 31, 23, 30))).toEqual(new Date(2026, 5, 1, 23, 30));
});
