/*
 * Turns caption lines, the event and the local user into the record from which the prompts and the
 * conversation are made.
 */
import type { EventRecord } from "../../../protocol/event-record.ts";
import { timerLabel } from "../../core/dates/clock-labels.ts";
import { formatInstant } from "../../core/dates/format.ts";
import type { LocalPeer } from "../../room/client/local-peer.ts";
import type { CaptionEntry } from "../caption-lines.ts";
import { stripTags, unknownSpeaker } from "../text/transcript-text.ts";
import type { MeetingTranscript } from "./summary-records.ts";

/** The text from which a summary is made, with times since its first line. */
export function meetingTranscript(
  entries: readonly CaptionEntry[],
  event: Pick<EventRecord, "eventName" | "startTime" | "endTime"> | null,
  me: Pick<LocalPeer, "displayName"> | null,
): MeetingTranscript {
  const { eventName, startTime: start, endTime: end } = event ?? {};
  // The first entry is taken as the earliest; one before it would get a negative time. Without
  // entries the 0 is not used.
  const began = entries[0]?.time ?? 0;
  const transcript = entries.map(({ peerName, message, time }) => ({
    speaker: peerName || unknownSpeaker,
    time: timerLabel(time - began),
    text: stripTags(message),
  }));
  // Each name once, in the order of speaking. The local user is added even if they said nothing,
  // and speakers without a name become one participant.
  const names = new Set([...transcript.map(({ speaker }) => speaker), ...(me?.displayName ? [me.displayName] : [])]);
  // Without an event or its start, the date is today's. Without start or end the duration is 0,
  // and an end before the start gives 0 too. 90 seconds round to 2 minutes.
  return {
    meeting: {
      title: eventName || "Untitled Meeting",
      date: formatInstant(start || Date.now(), "yyyy-MM-dd"),
      durationMinutes: start && end ? Math.max(0, Math.round((end - start) / 60_000)) : 0,
      timeRangeText: start && end ? [start, end].map((time) => formatInstant(time, "hh:mm a")).join(" - ") : "unknown",
    },
    participants: [...names].map((name) => ({ name })),
    transcript,
  };
}
