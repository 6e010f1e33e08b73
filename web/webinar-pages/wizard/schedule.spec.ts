/*
 * Tests the schedule arithmetic in Berlin time, so that a change to summer time falls among the
 * cases. The helpers turn a day and a clock time into an instant and back into text. Plans start
 * as a new schedule made on 1 March 2027 at 09:00, whose start is then moved.
 */
import { expect, it } from "vitest";
import { formatInstant, instantIn } from "../../core/dates/format.ts";
import { durationOf, durationText, endingAt, lasting, newSchedule, registrationTimes, startingAt } from "./schedule.ts";

const zone = "Europe/Berlin";
/**
 * Without an offset the text means midnight on the machine's own clock, so the date has the wanted
 * day wherever the tests run.
 */
const at = (day: string, time: string) => instantIn(zone, new Date(`${day}T00:00`), time);
const shown = (instant: number) => formatInstant(instant, "dd MMM HH:mm", zone);
const planned = (day: string, time: string) => startingAt(newSchedule(at("2027-03-01", "09:00")), at(day, time), zone);

it("begins in two hours, for one, and takes registrations until then", () => {
  const { startTime, endTime, ...registration } = newSchedule(at("2027-03-01", "09:00") + 12_345);
  expect([startTime, endTime, registration.registrationOpenTime].map(shown)).toEqual([
    "01 Mar 11:00",
    "01 Mar 12:00",
    "01 Mar 09:00",
  ]);
  expect(registration.registrationCloseTime).toBe(startTime);
});

it("moves its end and its registration along, also into summer time", () => {
  const night = planned("2027-03-28", "01:30"); // clocks go from 2 to 3
  // The length is kept in milliseconds: an hour after 01:30 the clock shows 03:30.
  expect([night.endTime, night.registrationCloseTime].map(shown)).toEqual(["28 Mar 03:30", "28 Mar 01:30"]);
  const evening = {
    ...planned("2027-03-27", "18:00"),
    registrationCloseTime: at("2027-03-26", "20:00"),
    isCloseChosen: true,
  };
  // Two calendar days later, the chosen close moves from 26 to 28 March and keeps its 20:00.
  // Adding 48 hours would give 21:00.
  const moved = startingAt(evening, at("2027-03-29", "18:00"), zone);
  expect([moved.endTime, moved.registrationCloseTime].map(shown)).toEqual(["29 Mar 19:00", "28 Mar 20:00"]);
  // On the same day the shift is 0 days, so a chosen close stays.
  expect(shown(startingAt(moved, at("2027-03-29", "19:30"), zone).registrationCloseTime)).toBe("28 Mar 20:00");
});

it("never ends before it starts, and closes the registration by its end", () => {
  const plan = planned("2027-03-10", "23:30");
  expect(shown(plan.endTime)).toBe("11 Mar 00:30");
  expect(durationText(endingAt(plan, plan.startTime))).toBe("00:01");
  const late = { ...plan, registrationCloseTime: plan.endTime + 1, isCloseChosen: true };
  expect(registrationTimes(late).registrationCloseTime).toBe(plan.endTime);
  // The shorter length leaves the chosen close as it is, and only registrationTimes cuts it to the
  // new end.
  expect(registrationTimes(lasting(late, 60_000)).registrationCloseTime).toBe(plan.startTime + 60_000);
  expect(registrationTimes({ ...plan, registrationOpenTime: plan.endTime }).registrationOpenTime).toBe(plan.startTime);
});

it("opens the registration as chosen once a wrong day is mended", () => {
  const plan = planned("2027-03-10", "18:00");
  // The opening of 1 March now lies after the start. It is capped when read, not overwritten, so
  // it returns with the right day.
  const wrong = startingAt(plan, at("2027-02-10", "18:00"), zone);
  expect(registrationTimes(wrong).registrationOpenTime).toBe(wrong.startTime);
  expect(registrationTimes(startingAt(wrong, plan.startTime, zone))).toEqual(registrationTimes(plan));
});

it.each([
  ["01:30", 90, "01:30"],
  ["1:5", 65, "01:05"],
  ["2", 120, "02:00"],
  ["49:00", 2940, "49:00"],
  ["half an hour", null, null],
  ["1:75", null, null],
])("reads a duration: %s", (text, minutes, again) => {
  const duration = durationOf(text);
  // A null passes through the && and is expected as it is.
  expect(duration).toBe(minutes && minutes * 60_000);
  if (duration !== null) expect(durationText({ startTime: 0, endTime: duration })).toBe(again);
});
