/** Milliseconds after which a break is worth telling. */
const moment = 1000;

/**
 * Tells when the system takes a device away, as for a phone call, and when it is back. The track goes on silently.
 * `isNew`: whether it was only just opened, so that no call is the reason.
 */
export function whenTaken(track: MediaStreamTrack, tell: (isTaken: boolean, isNew: boolean) => void) {
  const opened = performance.now();
  let isTaken = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const change = () => {
    if (isTaken === track.muted || track.readyState === "ended") return;
    isTaken = track.muted;
    tell(isTaken, performance.now() - opened < 2 * moment);
  };
  const look = () => {
    clearTimeout(timer);
    if (track.muted) timer = setTimeout(change, moment);
    else change();
  };
  track.addEventListener("mute", look);
  track.addEventListener("unmute", look);
  look();
}
