import { RoomError } from "../../core/rest/remote.ts";

type Capturable = HTMLVideoElement & { captureStream?: () => MediaStream; mozCaptureStream?: () => MediaStream };

/** Whether the browser can show to others what a video plays. */
export const canShowPlayers = ["captureStream", "mozCaptureStream"].some((name) => name in HTMLVideoElement.prototype);

/** What a video plays, to be sent to others. Throws in Safari, which can't do it, with words for the user. */
export function playedBy(video: Capturable) {
  const played = video.captureStream?.() ?? video.mozCaptureStream?.();
  if (!played) throw new RoomError("This browser can't show videos to others. Use Chrome, Edge or the Vimo app");
  for (const track of played.getVideoTracks()) track.contentHint = "motion";
  return played;
}
