/** The time in a video that is being recorded. It stops during pauses. */
export class VideoClock {
  /** 0 while nothing is recorded. */
  startedAt = 0;
  /** 0 while it runs. */
  pausedAt = 0;
  #pausedTotalMs = 0;

  start() {
    this.stop();
    this.startedAt = Date.now();
  }

  pause() {
    this.pausedAt ||= Date.now();
  }

  resume() {
    if (this.pausedAt) this.#pausedTotalMs += Date.now() - this.pausedAt;
    this.pausedAt = 0;
  }

  stop() {
    this.startedAt = this.pausedAt = this.#pausedTotalMs = 0;
  }

  /** The milliseconds of video before this moment. */
  videoTime(time: number) {
    return Math.max(0, time - this.startedAt - this.#pausedTotalMs);
  }

  get length() {
    return this.startedAt ? this.videoTime(this.pausedAt || Date.now()) : 0;
  }
}
