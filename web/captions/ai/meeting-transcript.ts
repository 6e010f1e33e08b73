import type { EventRecord } from "../../../protocol/event-record.ts";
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
  const began = entries[0]?.time ?? 0;
  const transcript = entries.map(({ peerName, message, time }) => ({
    speaker: peerName || unknownSpeaker,
    time: timeSince(began, time),
    text: stripTags(message),
  }));
  const names = new Set([...transcript.map(({ speaker }) => speaker), ...(me?.displayName ? [me.displayName] : [])]);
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

/** "04:09", from an hour on "01:04:09". */
function timeSince(began: number, time: number) {
  const seconds = Math.max(0, Math.floor((time - began) / 1000));
  const [hours, ...rest] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map((part) =>
    String(part).padStart(2, "0"),
  );
  return (hours === "00" ? rest : [hours, ...rest]).join(":");
}
