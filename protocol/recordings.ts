import { isOn } from "./enumerations.ts";
import { type EventRecord, linkTypeOf } from "./event-record.ts";

/** Nights and matches whose recording is watched together, by singer or part. */
const withHighlights = ["karaoke", "trivia", "cricket"];
/** What they showed is gone with them. */
const livePictures = ["BROADCASTER", "WEBRTC"];

/** A past watch party that can be seen again. */
export const hasRecording = (event: EventRecord) =>
  isOn(event.isWatchPartyMode) && !!event.vodLink && !livePictures.includes(linkTypeOf(event));

/** What follows "/highlights/" in the link to a recording; null for one without highlights. Rights decide whom it lets in. */
export function highlightLinkOf(event: EventRecord) {
  if (!hasRecording(event) || !withHighlights.includes(linkTypeOf(event))) return null;
  const name = (event.eventName ?? "").replace(/[^\p{Letter}\p{Number}]+/gu, "-").replace(/^-|-$/g, "");
  return `${name || "party"}/${String(event.eventId)}`;
}
