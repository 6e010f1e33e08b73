/*
 * Checks the whole text of an invitation, line endings included, for an event with times and a
 * message and for one with neither.
 */
import { expect, it } from "vitest";
import { formatInstant } from "../../core/dates/format.ts";
import { invitationText } from "./invitation-text.ts";

it("holds what is known of an event, a line each", () => {
  // Months count from zero, so 4 is May; the end in the next line is 3,600,000 ms, or one hour,
  // later.
  const startTime = new Date(2026, 4, 14, 13, 30).getTime();
  const event = { eventName: "Tea", layout: "square", startTime, endTime: startTime + 3_600_000 } as const;
  expect(invitationText({ ...event, invitationMessage: "Bring cake<br/>and Grace" }, "https://a.example/home/1")).toBe(
    [
      "Event Name: Tea",
      "Event Date: Thursday, May 14, 2026",
      `Event Time: 01:30 PM - 02:30 PM (UTC${formatInstant(startTime, "xxx")})`,
      "Event Link: https://a.example/home/1",
      "Invitation Message: Bring cake",
      "and Grace",
    ].join("\r\n"),
  );
  expect(invitationText({ eventName: "Tea", layout: "square" }, "/1")).toBe("Event Name: Tea\r\nEvent Link: /1\r\n");
});
