/*
 * Turns instants into counts per day, hour and weekday and into a running total, then into charts.
 * timingOf formats each instant once and uses the parts as keys into three maps; timingCharts
 * draws the results. Hours and weekdays start with every label at zero, while days appear as they
 * occur.
 */
import { formatInstant } from "../../core/dates/format.ts";
import { barChart, chartColours, type ChartItem, growthChart, paler } from "../../core/look/chart.ts";

/**
 * Runs from 12am to 11pm. These labels must equal what the "haaa" pattern gives, since an hour
 * that isn't found here goes uncounted.
 */
const hours = ["am", "pm"].flatMap((half) =>
  [12, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11].map((hour) => `${String(hour)}${half}`),
);
const weekdays = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

/** How many came in each day and hour by the host's clocks, without empty days. */
export function timingOf(instants: readonly number[]) {
  const countsOf = (labels: readonly string[]) => new Map(labels.map((label) => [label, { label, count: 0 }]));
  const counts = { days: countsOf([]), hours: countsOf(hours), weekdays: countsOf(weekdays) };
  const growth: ChartItem[] = [];
  // Sorting a copy leaves the caller's array alone and puts days and growth in order of time.
  for (const instant of [...instants].sort((one, other) => one - other)) {
    const [date = "", day = "", hour = "", weekday = ""] = formatInstant(instant, "yyyy-MM-dd/d MMM/haaa/EEE").split(
      "/",
    );
    // Keyed by the full date, as the label "5 Mar" is the same in each year.
    const known = counts.days.get(date) ?? { label: day, count: 0 };
    counts.days.set(date, known);
    for (const item of [known, counts.hours.get(hour), counts.weekdays.get(weekday)]) if (item) item.count++;
    growth.push({ label: day, count: growth.length + 1 });
  }
  const itemsOf = (items: Map<string, ChartItem>) => [...items.values()];
  return {
    days: itemsOf(counts.days),
    hours: itemsOf(counts.hours),
    weekdays: itemsOf(counts.weekdays),
    growth,
  };
}

export function timingCharts(instants: readonly number[]) {
  const timing = timingOf(instants);
  return {
    days: barChart(timing.days),
    hours: busiestMarked(timing.hours),
    weekdays: busiestMarked(timing.weekdays),
    growth: growthChart(timing.growth),
  };
}

function busiestMarked(items: readonly ChartItem[]) {
  // Items that tie for the highest count all keep the full colour.
  const most = Math.max(...items.map(({ count }) => count));
  const [colour = ""] = chartColours(1);
  return barChart(
    items,
    items.map(({ count }) => (count === most ? colour : paler(colour))),
  );
}
