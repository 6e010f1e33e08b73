import type { EventRecord } from "../../../protocol/event-record.ts";
import { formatInstant } from "../../core/dates/format.ts";

/** An invitation to paste into a mail or chat, with everything that somebody needs to come. */
export function invitationText({ eventName, startTime, endTime, invitationMessage }: EventRecord, link: string) {
  const lines = [`Event Name: ${eventName ?? ""}`];
  if (startTime && endTime)
    lines.push(
      `Event Date: ${formatInstant(startTime, "EEEE, MMMM d, yyyy")}`,
      `Event Time: ${formatInstant(startTime, "hh:mm a")} - ${formatInstant(endTime, "hh:mm a '(UTC'xxx')'")}`,
    );
  lines.push(`Event Link: ${link}`);
  const message = invitationMessage?.replace(/<br\s*\/?>/g, "\r\n");
  return lines.map((line) => `${line}\r\n`).join("") + (message ? `Invitation Message: ${message}` : "");
}
