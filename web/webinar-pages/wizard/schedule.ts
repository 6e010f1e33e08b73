import { addDays, differenceInCalendarDays } from "date-fns";
import { twoDigits } from "../../core/dates/clock-labels.ts";
import { dayOf } from "../../core/dates/days.ts";
import { formatInstant, instantIn } from "../../core/dates/format.ts";
import { inOurDigits } from "../../core/typed-digits.ts";
import { hour, minute } from "../../events/create/event-times.ts";

/** When a webinar takes place and when people may register, in whole minutes. */
export interface Schedule {
  startTime: number;
  endTime: number;
  registrationOpenTime: number;
  registrationCloseTime: number;
  /** Whether the host has said when registration closes. Otherwise it closes when the webinar starts. */
  isCloseChosen: boolean;
}

export const wholeMinute = (instant: number) => instant - (instant % minute);

/** A webinar that starts in two hours and lasts one. */
export function newSchedule(now: number): Schedule {
  const startTime = wholeMinute(now) + 2 * hour;
  return {
    startTime,
    endTime: startTime + hour,
    registrationOpenTime: wholeMinute(now),
    registrationCloseTime: startTime,
    isCloseChosen: false,
  };
}

/** Moves the start. The webinar keeps its length, and a chosen end of registration moves by whole days. */
export function startingAt(schedule: Schedule, startTime: number, timeZone: string): Schedule {
  const day = (instant: number) => dayOf(instant, timeZone);
  const days = differenceInCalendarDays(day(startTime), day(schedule.startTime));
  const close = schedule.registrationCloseTime;
  const moved = days ? instantIn(timeZone, addDays(day(close), days), formatInstant(close, "HH:mm", timeZone)) : close;
  return {
    ...schedule,
    startTime,
    endTime: startTime + schedule.endTime - schedule.startTime,
    registrationCloseTime: schedule.isCloseChosen ? moved : startTime,
  };
}

export const lasting = (schedule: Schedule, duration: number) => endingAt(schedule, schedule.startTime + duration);

/** Moves the end, which stays at least a minute after the start. */
export const endingAt = (schedule: Schedule, endTime: number): Schedule => ({
  ...schedule,
  endTime: Math.max(endTime, schedule.startTime + minute),
});

/**
 * When registration opens and closes. It opens before it closes and before the webinar begins, and closes before that
 * ends. What was chosen stays in the schedule, so a wrong day that is mended again changes nothing.
 */
export function registrationTimes(schedule: Schedule) {
  const registrationCloseTime = Math.min(schedule.registrationCloseTime, schedule.endTime);
  const registrationOpenTime = Math.min(schedule.registrationOpenTime, registrationCloseTime, schedule.startTime);
  return { registrationOpenTime, registrationCloseTime };
}

/** The length as "01:30", or "49:00" for several days. */
export function durationText({ startTime, endTime }: Pick<Schedule, "startTime" | "endTime">) {
  const minutes = Math.max(1, Math.floor((endTime - startTime) / minute));
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

/** Milliseconds, or null if the text is no duration. */
export function durationOf(text: string) {
  const [, hours, minutes = "0"] = /^(\d{1,3})(?::([0-5]?\d))?$/.exec(inOurDigits(text).trim()) ?? [];
  return hours === undefined ? null : Number(hours) * hour + Number(minutes) * minute;
}
