import { RoomError } from "../../core/rest/remote.ts";

type Capturable = HTMLVideoElement & { captureStream?: () => MediaStream; mozCaptureStream?: () => MediaStream };

/** Whether the browser can show to others what a video plays. */
export const canShowPlayers = ["captureStream", "mozCaptureStream"].some((name) => name in HTMLVideoElement.prototype);

/** What a video plays, to be sent to others. Throws in Safari, which can't do it, with words for the user. */
export function playedBy(video: Capturable) {
  const played = video.captureStream?.() ?? silencedBy(video);
  if (!played) throw new RoomError("This browser can't show videos to others. Use Chrome, Edge or the Vimo app");
  for (const track of played.getVideoTracks()) track.contentHint = "motion";
  return played;
}

/** The same in Firefox before 149, which silences the player: its sound is heard from an element inside it. */
function silencedBy(video: Capturable) {
  const played = video.mozCaptureStream?.();
  if (played) (video.querySelector("audio") ?? soundIn(video)).srcObject = played;
  return played;
}

/** A sound as loud as the player, which ends with it. */
function soundIn(video: HTMLVideoElement) {
  const sound = document.createElement("audio");
  const follow = () => Object.assign(sound, { volume: video.volume, muted: video.muted });
  video.addEventListener("volumechange", follow);
  follow();
  sound.autoplay = true;
  video.append(sound);
  return sound;
}
