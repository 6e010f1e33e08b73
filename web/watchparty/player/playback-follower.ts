import { clamp } from "../../core/clamp.ts";
import { astray, speedFor } from "./correction.ts";

/** What a player keeps up with, by the room's clock. */
export interface Course {
  /** The second of the film that is due at `now`. */
  positionAt(now: number): number;
  /** The time until which the film stands still, or Infinity while it is paused. */
  runsFrom(): number;
}

const firstLead = 300;
const longestLead = 5000;
/** Seconds by which a landing may miss. */
const missed = 0.08;
const mostLandings = 4;
const settling = 200;
const tick = 250;
/** Seconds before the end at which a film has its last picture. */
const lastPicture = 0.05;
const smoothing = 0.3;

const wait = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));
const until = async (test: () => boolean) => {
  while (!test()) await wait(20);
};

/**
 * Keeps a video where the whole room is. It lands by waiting, with the picture ready, at the place where the room will
 * be in a moment. From then on it is held by speeds that nobody notices.
 */
export class PlaybackFollower {
  readonly #video: HTMLVideoElement;
  readonly #now: () => number;
  readonly #play: () => Promise<void>;
  /** Counts landings: a later one ends an earlier one. */
  #landings = 0;
  #isLanding = false;
  #holding: ReturnType<typeof setInterval> | undefined;
  /** Milliseconds from the press on play until the picture moves, measured at earlier starts. */
  #delay = 30;
  #behind = 0;

  constructor(video: HTMLVideoElement, now: () => number, play: () => Promise<void>) {
    this.#video = video;
    this.#now = now;
    this.#play = play;
  }

  /** Follows a course, or leaves the video to its viewer if it is null. */
  follow(course: Course | null) {
    this.#landings++;
    clearInterval(this.#holding);
    if (!course) return;
    this.#video.preservesPitch = false; // each change of speed would click
    void this.#land(course);
    this.#holding = setInterval(() => this.#hold(course), tick);
  }

  async #land(course: Course) {
    const landing = ++this.#landings;
    this.#isLanding = true;
    await this.#approach(course, () => landing !== this.#landings);
    if (landing === this.#landings) this.#isLanding = false;
  }

  async #approach(course: Course, isOver: () => boolean) {
    const video = this.#video;
    for (let lead = firstLead, landings = 0; landings < mostLandings;) {
      video.pause();
      video.playbackRate = 1;
      await until(() => video.readyState > HTMLMediaElement.HAVE_NOTHING || isOver());
      if (isOver()) return;
      const due = Math.max(course.runsFrom(), this.#now() + lead);
      const place = Math.min(course.positionAt(due), this.#end);
      if (video.currentTime !== place) video.currentTime = place;
      await until(() => this.#isReady || isOver());
      if (isOver() || due === Infinity || place === this.#end) return;
      const left = due - this.#now() - this.#delay;
      if (left < 0) {
        lead = Math.min(lead * 2, longestLead);
        continue;
      }
      await wait(left);
      if (isOver()) return;
      await this.#play();
      await wait(settling);
      if (isOver()) return;
      this.#behind = course.positionAt(this.#now()) - video.currentTime;
      this.#delay = clamp(this.#delay + this.#behind * 1000, 0, firstLead / 2);
      if (Math.abs(this.#behind) < missed) return;
      landings++;
    }
  }

  #hold(course: Course) {
    const video = this.#video;
    if (this.#isLanding || !this.#isReady) return; // it would jump again and again
    const now = this.#now();
    const isRunning = now >= course.runsFrom();
    const place = Math.min(course.positionAt(now), this.#end);
    const behind = place - video.currentTime;
    const hasOtherState = video.paused === isRunning && place < this.#end;
    if (Math.abs(behind) > astray || hasOtherState) void this.#land(course);
    else if (isRunning) {
      this.#behind += (behind - this.#behind) * smoothing;
      video.playbackRate = speedFor(this.#behind, video.playbackRate);
    }
  }

  get #end() {
    return this.#video.duration - lastPicture;
  }

  get #isReady() {
    return !this.#video.seeking && this.#video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
  }
}
