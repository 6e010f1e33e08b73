import { describe, expect, it } from "vitest";
import { hasEnded, nameAndStart, timeLine } from "./event-times.ts";

describe("hasEnded", () => {
  it.each([
    ["its end has passed", { startTime: 100, endTime: 200 }, 201, true],
    ["its end is now", { startTime: 100, endTime: 200 }, 200, false],
    ["without an end its start has passed", { startTime: 100 }, 101, true],
    ["without any time", {}, 1e15, false],
  ])("%s", (_, event, now, ended) => {
    expect(hasEnded(event, now)).toBe(ended);
  });
});

describe("timeLine", () => {
  const event = { startTime: +new Date(2026, 4, 14, 14, 5), endTime: +new Date(2026, 4, 14, 15, 0) };
  it.each([
    ["HH:mm", "14:05 - 15:00"],
    ["hh:mm a", "02:05 PM - 03:00 PM"],
  ])("in %s", (clock, line) => {
    expect(timeLine(event, clock)).toBe(line);
    expect(nameAndStart({ ...event, eventName: "Tea", layout: "square" }, clock)).toBe(
      `Tea · Thu, May 14, ${line.split(" - ")[0] ?? ""}`,
    );
  });

  it("names the day on which a long event ends", () => {
    const endTime = event.startTime + 49 * 60 * 60 * 1000;
    expect(timeLine({ ...event, endTime }, "HH:mm")).toBe("14:05 - Sat 15:05");
  });
});
