import type { StoredEvent } from "../events/event-store.ts";
import type { Seal } from "../sealed.ts";

const minute = 60_000;
const utc = (instant: number) => new Date(instant).toISOString().replace(/[-:]|\.\d+/g, "");
const written = (text: string) => text.replace(/[\\;,]/g, "\\$&").replace(/\r\n?|\n/g, "\\n");

/** Breaks a line of more than 75 bytes: it goes on in the next one after a blank. */
function folded(line: string) {
  const parts = [""];
  for (const letter of line) {
    const last = parts.at(-1) ?? "";
    if (Buffer.byteLength(last + letter) > 74) parts.push(letter);
    else parts[parts.length - 1] = last + letter;
  }
  return parts.join("\r\n ");
}

/** A webinar for people's calendars. Moved, it replaces its former entry; `seal` tells platforms apart. */
export function calendarEntry(
  { eventId, eventName, hostName, startTime, endTime }: StoredEvent,
  joinLink: string,
  seal: Seal,
) {
  const lines = [
    "BEGIN:VCALENDAR",
    "VERSION:2.0",
    "PRODID:-//Vimo//Webinars//EN",
    "METHOD:PUBLISH",
    "BEGIN:VEVENT",
    `UID:${seal.hash(String(eventId)).toString("hex", 0, 16)}@vimo`,
    // By the minute, so that mails to many people share one entry.
    `DTSTAMP:${utc(Math.floor(Date.now() / minute) * minute)}`,
    `DTSTART:${utc(startTime)}`,
    `DTEND:${utc(Math.max(endTime, startTime))}`,
    `SUMMARY:${written(eventName ?? "")}`,
    `DESCRIPTION:${written(`Hosted by ${hostName ?? ""}\n\nJoin: `)}`,
  ].map(folded);
  // Also in the text, as some programs don't show an entry's address. On a line of its own, to be filled in later.
  return [...lines, ` ${joinLink}`, `URL:${joinLink}`, "END:VEVENT", "END:VCALENDAR", ""].join("\r\n");
}
