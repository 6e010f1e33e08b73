import { isOn } from "./enumerations.ts";
import type { EventRecord } from "./event-record.ts";
import { partyKindOf } from "./party-kinds.ts";

/** Whether it is a past watch party that can be seen again. */
export const hasRecording = (event: EventRecord) =>
  isOn(event.isWatchPartyMode) && !!event.vodLink && !partyKindOf(event).isGoneAfterwards;

/** The end of the link to a recording, after "/highlights/". Rights decide whom it lets in. */
export function recordingLinkOf(event: EventRecord) {
  const name = (event.eventName ?? "").replace(/[^\p{Letter}\p{Number}]+/gu, "-").replace(/^-|-$/g, "");
  return `${name || "party"}/${String(event.eventId)}`;
}

/** The same for a recording that is also watched in parts; null for all others. */
export const highlightLinkOf = (event: EventRecord) =>
  hasRecording(event) && partyKindOf(event).highlights ? recordingLinkOf(event) : null;
