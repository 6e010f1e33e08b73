/*
 * Turns one run of an event, or one person's visit to it, into a flat record for the REST
 * protocol. Times that are still open end at the moment of reading, and both records write
 * durations through the same helper.
 */
import type { OccurrenceLogRecord, ParticipantLogRecord } from "../../protocol/rest/event-people-calls.ts";
import type { Occurrence, Visit } from "../room/occurrence.ts";
import type { StoredEvent } from "./event-store.ts";

/** One run of an event as its host reads it. One that still runs ends now. */
export function occurrenceLog(event: StoredEvent, { startTime, endTime }: Occurrence): OccurrenceLogRecord {
  const end = endTime ?? Date.now();
  return {
    eventId: event.eventId,
    eventName: event.eventName ?? "",
    eventDate: startTime,
    eventStartTime: startTime,
    eventEndTime: end,
    eventDuration: durationText(end - startTime),
  };
}

export function participantLog({ peerName, stays, ...visit }: Visit): ParticipantLogRecord {
  const now = Date.now();
  return {
    peerName,
    eventJoinDateTime: stays[0]?.from ?? now,
    eventLeftDateTime: stays.at(-1)?.to ?? now,
    durationList: JSON.stringify(stays.map(({ from, to }) => durationText((to ?? now) - from))),
    wasHost: visit.isHost,
    iskickout: visit.isKickedOut,
    totalHandRaised: visit.totalHandRaised,
  };
}

/** "1h 4m 20s" */
function durationText(milliseconds: number) {
  // Rounding comes before splitting: 59,700 ms become 60 seconds and so "1m", never "60s".
  const seconds = Math.round(milliseconds / 1000);
  const parts = [
    [Math.floor(seconds / 3600), "h"],
    [Math.floor(seconds / 60) % 60, "m"],
    [seconds % 60, "s"],
  ] as const;
  // Zero counts drop out, so 3605 seconds give "1h 5s"; if all do, "0s" remains.
  return parts.flatMap(([count, unit]) => (count ? `${String(count)}${unit}` : [])).join(" ") || "0s";
}
