/*
 * Builds an invitation as plain text with CRLF line ends, leaving out the times or the message
 * when the event lacks them.
 */
import type { EventRecord } from "../../../protocol/event-record.ts";
import { daysOf } from "../../../protocol/mailed-times.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { chosenZone } from "../../core/dates/zone.ts";

/** An invitation to paste into a mail or chat, with everything that somebody needs to come. */
export function invitationText(event: EventRecord, link: string) {
  const { eventName, startTime, endTime, invitationMessage } = event;
  const lines = [`Event Name: ${eventName ?? ""}`];
  // The date and time lines come together or not at all; a time of 0 counts as missing.
  if (startTime && endTime)
    lines.push(
      `Event Date: ${daysOf(event, chosenZone())}`,
      `Event Time: ${formatInstant(startTime, "hh:mm a")} - ${formatInstant(endTime, "hh:mm a '(UTC'xxx')'")}`,
    );
  lines.push(`Event Link: ${link}`);
  const message = invitationMessage?.replace(/<br\s*\/?>/g, "\r\n");
  // The message comes last and gets no line end of its own, so a text without one ends after the
  // link.
  return lines.map((line) => `${line}\r\n`).join("") + (message ? `Invitation Message: ${message}` : "");
}
