import { format } from "date-fns";
import type { EventRecord } from "../../../protocol/event-record.ts";

type Times = Pick<EventRecord, "startTime" | "endTime">;

export const startOf = (event: Times) => event.startTime ?? 0;
/** An event without an end is over at its start. */
export const endOf = (event: Times) => event.endTime || startOf(event);

/** An event with neither time never ends. */
export const hasEnded = (event: Times, now: number) => endOf(event) !== 0 && endOf(event) < now;

/** "09:30 AM - 10:15 AM", or in 24 hours, by this computer's clock. */
export const timeLine = (event: Times, clockFormat: string) =>
  `${format(startOf(event), clockFormat)} - ${format(endOf(event), clockFormat)}`;

/** "Tea with Grace · Thu, Dec 31, 10:20 AM" */
export const nameAndStart = ({ eventName, startTime }: EventRecord, clockFormat: string) =>
  [eventName, startTime && format(startTime, `EEE, MMM d, ${clockFormat}`)].filter(Boolean).join(" · ");
