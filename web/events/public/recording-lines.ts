/*
 * Builds the actions that a host is offered for the recording of their own past event. Each line
 * decides by itself whether it is shown, mostly by `recordingStatus`, and hands its press to
 * `RecordingActions`. The status thus works as a switch with three positions, and the lines offer
 * the positions it isn't in.
 */
import { inject } from "@angular/core";
import { hasRecording, recordingLinkOf } from "../../../protocol/recordings.ts";
import type { EventLine, ListedEvent } from "../../core/event-line.ts";
import { RecordingActions } from "./recording-actions.ts";

/**
 * The condition shared by all lines: one's own event, already over, with a recording.
 */
const isRecorded = ({ event, isOwn, life }: ListedEvent) => isOwn && life === "over" && hasRecording(event);

/** What the host of a past watch party can do with its recording. */
export function recordingLines(): EventLine[] {
  // `inject` works only in an injection context, so `recordingLines` has to be called in one. The
  // presses come later and use the service kept here.
  const recordings = inject(RecordingActions);
  return [
    {
      icon: "play_circle",
      caption: "Play Watch Party",
      // Playing leads away to another page or room, so it isn't offered inside a room.
      isShown: (listed) => isRecorded(listed) && !listed.isInRoom,
      press: (event) => recordings.play(event),
    },
    {
      icon: "link",
      caption: "Copy Recording Link",
      // Without a status only the host may watch, and there is nobody to send a link to.
      isShown: (listed) => isRecorded(listed) && !!listed.event.recordingStatus,
      press: (event) => recordings.shareHighlightLink(recordingLinkOf(event)),
    },
    {
      icon: "public",
      caption: "Show recording to everyone",
      // Also true without a status, so a hidden recording offers both this line and the next. A
      // "private" one offers this line, copying and hiding.
      isShown: (listed) => isRecorded(listed) && listed.event.recordingStatus !== "public",
      press: (event) => recordings.watchPartyPrivacy(event, "public"),
    },
    {
      icon: "group",
      caption: "Show recording to those invited",
      isShown: (listed) => isRecorded(listed) && listed.event.recordingStatus !== "private",
      press: (event) => recordings.watchPartyPrivacy(event, "private"),
    },
    {
      icon: "visibility_off",
      caption: "Hide recording",
      // Only a recording that is shown to somebody can be hidden. Null takes the status away
      // again.
      isShown: (listed) => isRecorded(listed) && !!listed.event.recordingStatus,
      press: (event) => recordings.watchPartyPrivacy(event, null),
    },
  ];
}
