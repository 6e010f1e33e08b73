import { resumeWhenSeen } from "./media/resume-when-seen.ts";
import { Gauge } from "./media/sound-mix.ts";

const interval = 200;

/**
 * Measures how loud a track is, five times a second, in decibels. Silence is minus infinity. It ends with its track.
 */
export class LevelMeter {
  readonly #context = new AudioContext();
  readonly #timer: ReturnType<typeof setInterval>;

  constructor(track: MediaStreamTrack, measured: (decibels: number) => void) {
    resumeWhenSeen(this.#context);
    const gauge = new Gauge(this.#context.createMediaStreamSource(new MediaStream([track])));
    this.#timer = setInterval(() => {
      // A track that the page itself stops fires no event.
      if (track.readyState === "ended") {
        this.close();
        measured(-Infinity);
        return;
      }
      measured(20 * Math.log10(gauge.level));
    }, interval);
  }

  close() {
    clearInterval(this.#timer);
    if (this.#context.state !== "closed") void this.#context.close();
  }
}
