/** Shorter than this nobody has to be told. */
const moment = 1000;

/** Tells when a phone or a browser has taken a device away, as for a call, and when it is back. The track goes on, in silence. */
export function whenTaken(track: MediaStreamTrack, tell: (isTaken: boolean) => void) {
  let isTaken = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const change = () => {
    if (isTaken === track.muted || track.readyState === "ended") return;
    isTaken = track.muted;
    tell(isTaken);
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
