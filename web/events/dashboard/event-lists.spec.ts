/*
 * Checks how events are divided into today's and upcoming ones, and how registered webinars and
 * invitation codes are merged into them. The functions take the current time as an argument or
 * need none, so the tests use a fixed noon and no mocked clock.
 */
import { describe, expect, it } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { mergeInvitationAccessCodes, mergeRegisteredWebinars, splitEvents } from "./event-lists.ts";

/**
 * Noon on 14 May 2026, as months count from 0. It is local time, like the day boundaries in
 * splitEvents, so the cases hold in any time zone.
 */
const now = +new Date(2026, 4, 14, 12, 0);
const at = (day: number, hour: number, minute = 0) => +new Date(2026, 4, day, hour, minute);
const event = (eventId: number, startTime?: number, endTime?: number): EventRecord => ({
  eventId,
  startTime,
  endTime,
  layout: "square",
});
const webinar = (...times: Parameters<typeof event>): EventRecord => ({
  ...event(...times),
  attendeeAccessCode: "code",
  isWebinarMode: 1,
});
const ids = (events: EventRecord[]) => events.map(({ eventId }) => eventId);

describe("splitEvents", () => {
  // The edges follow from the comparisons. An end equal to now still counts as today, while 11:59
  // is over at 12:00. An event without an end doesn't run on forever: one from 11:55 is already
  // out. Today ends a millisecond before midnight, so a start at 0:00 on the 15th is upcoming.
  it.each([
    ["began yesterday, ends in an hour", event(1, at(13, 20), at(14, 13)), "today"],
    ["ends at this moment", event(1, at(14, 11), now), "today"],
    ["ended a minute ago", event(1, at(14, 11), at(14, 11, 59)), "neither"],
    ["has no end and started five minutes ago", event(1, at(14, 11, 55)), "neither"],
    ["has no end and starts tonight", event(1, at(14, 23)), "today"],
    ["starts at midnight", event(1, at(15, 0), at(15, 1)), "upcoming"],
  ])("%s", (_, one, list) => {
    const { today, upcoming } = splitEvents([one], now);
    expect({ today: today.length, upcoming: upcoming.length }).toEqual({
      today: list === "today" ? 1 : 0,
      upcoming: list === "upcoming" ? 1 : 0,
    });
  });
});

describe("mergeRegisteredWebinars", () => {
  it("puts today's first and upcoming ones in order of their start, each once", () => {
    const lists = {
      today: [event(1, at(14, 13), at(14, 14))],
      upcoming: [event(2, at(15, 9)), event(3, at(15, 10)), event(4, at(15, 11))],
    };
    const registered = [
      webinar(10, at(14, 15), at(14, 16)),
      webinar(11, at(14, 15), at(14, 16)),
      webinar(12, at(15, 10), at(15, 12)),
      webinar(13, at(13, 10), at(13, 12)),
      webinar(4, at(15, 11)),
    ];
    const merged = mergeRegisteredWebinars(lists, registered, now);
    // Webinars are put in front one by one, so 11, which comes after 10, ends up first.
    expect(ids(merged.today)).toEqual([11, 10, 1]);
    // 12 starts at 10:00 like 3 and goes before the first later start, which is 4 at 11:00. 13
    // ended the day before and is left out, and 4 is already listed.
    expect(ids(merged.upcoming)).toEqual([2, 3, 12, 4]);
    // Merging again must change nothing, as the ids are already listed.
    expect(mergeRegisteredWebinars(merged, registered, now)).toEqual(merged);
  });
});

it("mergeInvitationAccessCodes keeps an event's own code", () => {
  const own = { ...event(1), attendeeAccessCode: "own" };
  const merged = mergeInvitationAccessCodes([own, event(2), event(3)], [webinar(1), webinar(2)]);
  // 1 has a code of its own, 2 takes the invitation's, and 3 has no invitation.
  expect(merged.map(({ attendeeAccessCode }) => attendeeAccessCode)).toEqual(["own", "code", undefined]);
});
