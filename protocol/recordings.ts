import { isOn } from "./enumerations.ts";
import type { EventRecord } from "./event-record.ts";
import { partyKindOf } from "./party-kinds.ts";

/** A past watch party that can be seen again. */
export const hasRecording = (event: EventRecord) =>
  isOn(event.isWatchPartyMode) && !!event.vodLink && !partyKindOf(event).isGoneAfterwards;

/** What follows "/highlights/" in the link to a recording; null for one without highlights. Rights decide whom it lets in. */
export function highlightLinkOf(event: EventRecord) {
  if (!hasRecording(event) || !partyKindOf(event).highlights) return null;
  const name = (event.eventName ?? "").replace(/[^\p{Letter}\p{Number}]+/gu, "-").replace(/^-|-$/g, "");
  return `${name || "party"}/${String(event.eventId)}`;
}
