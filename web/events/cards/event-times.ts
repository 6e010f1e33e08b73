import type { EventRecord } from "../../../protocol/event-record.ts";
import type { EventLife } from "../../core/event-line.ts";
import { formatInstant } from "../../core/dates/format.ts";

type Times = Pick<EventRecord, "startTime" | "endTime">;

export const startOf = (event: Times) => event.startTime ?? 0;
/** An event without an end is over at its start. */
export const endOf = (event: Times) => event.endTime || startOf(event);

/** Whether an event is over, runs or is to come, which decides what can be done with it. Without times it runs. */
export function lifeOf(event: Times, now: number): EventLife {
  if (endOf(event) !== 0 && endOf(event) < now) return "over";
  return startOf(event) <= now ? "on" : "to come";
}

const day = 24 * 60 * 60 * 1000;

/** How to name a day beside another one: a weekday, or a date when it is far off. */
export const dayPattern = (one: number, other: number) => (Math.abs(one - other) < 6 * day ? "EEE" : "MMM d");

/** "09:30 AM - 10:15 AM", or with 24 hours. An end on another day has its weekday, or its date when it is far off. */
export function timeLine(event: Times, clockFormat: string) {
  const [start, end] = [startOf(event), endOf(event)];
  const endDay = end - start < day ? "" : `${dayPattern(start, end)}, `;
  return `${formatInstant(start, clockFormat)} - ${formatInstant(end, endDay + clockFormat)}`;
}

/** "Tea with Grace · Thu, Dec 31, 10:20 AM" */
export const nameAndStart = ({ eventName, startTime }: EventRecord, clockFormat: string) =>
  [eventName, startTime && formatInstant(startTime, `EEE, MMM d, ${clockFormat}`)].filter(Boolean).join(" · ");
