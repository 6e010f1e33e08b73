/*
 * Tests how an event's life is judged from its times and how those times are written, with the
 * edges where the result changes: the very instant of the end, missing times, and an end days
 * after the start.
 */
import { describe, expect, it } from "vitest";
import { lifeOf, nameAndStart, timeLine } from "./event-times.ts";

describe("lifeOf", () => {
  // An event still runs at the instant of its end and is over one millisecond later. With no times
  // at all, both count as 0, which is not taken for an end, so even a huge now gives "on".
  it.each([
    ["before its start", { startTime: 100, endTime: 200 }, 99, "to come"],
    ["its end is now", { startTime: 100, endTime: 200 }, 200, "on"],
    ["its end has passed", { startTime: 100, endTime: 200 }, 201, "over"],
    ["without an end its start has passed", { startTime: 100 }, 101, "over"],
    ["without any time", {}, 1e15, "on"],
  ])("%s", (_, event, now, life) => {
    expect(lifeOf(event, now)).toBe(life);
  });
});

describe("timeLine", () => {
  // Months count from 0, so 4 is May.
  const event = { startTime: +new Date(2026, 4, 14, 14, 5), endTime: +new Date(2026, 4, 14, 15, 0) };
  it.each([
    ["HH:mm", "14:05 - 15:00"],
    ["hh:mm a", "02:05 PM - 03:00 PM"],
  ])("in %s", (clock, line) => {
    expect(timeLine(event, clock)).toBe(line);
    // The expected start is cut from the line before " - ", so both functions have to write the
    // time alike.
    expect(nameAndStart({ ...event, eventName: "Tea", layout: "square" }, clock)).toBe(
      `Tea · Thu, May 14, ${line.split(" - ")[0] ?? ""}`,
    );
  });

  it.each([
    [2, "14:05 - Sat, 15:05"],
    [7, "14:05 - May 21, 15:05"],
  ])("names the day on which an event of %i days ends", (days, line) => {
    // The extra hour moves the end to 15:05. Two days on is less than six days away and is named
    // by its weekday, while seven days on gets a date.
    const endTime = event.startTime + (24 * days + 1) * 60 * 60 * 1000;
    expect(timeLine({ ...event, endTime }, "HH:mm")).toBe(line);
  });
});
