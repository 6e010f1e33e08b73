import { inject, NgZone, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { clipOf } from "../../../protocol/question-clip.ts";
import { isLost } from "../../core/rest/remote.ts";
import { playedBy } from "../../room/media/played-by.ts";
import { RoomClient } from "../../room/room-client.ts";
import { GameRun } from "../game/game-run.ts";
import { HostSteps } from "../game/host-steps.ts";

/** Milliseconds before a video starts, in which players connect without missing anything. */
const lead = 700;
const look = 50;

/** The current question's video, which its host shows to all groups. */
@Service()
export class ClipShare {
  readonly #room = inject(RoomClient);
  readonly #run = inject(GameRun);
  readonly #steps = inject(HostSteps);
  readonly #zone = inject(NgZone);
  #video: HTMLVideoElement | null = null;
  /** The question of the video, as the next one's loads into the same element. */
  #questionId: string | undefined;
  #producers: types.Producer[] = [];
  #start: ReturnType<typeof setTimeout> | undefined;
  #timer: ReturnType<typeof setInterval> | undefined;
  /** Whether the video plays for everybody now. */
  isVideoVisible = false;
  /** Whether the video has played to its end, and can be shown again. */
  isRevealVideoVisible = false;
  #isStarting = false;

  constructor() {
    // Stops it after a lost connection, which has ended it for the players.
    this.#room.entered.subscribe(() => this.#stop());
  }

  /** Takes a video that has loaded and can be shown. */
  offer(video: HTMLVideoElement) {
    this.disableVideoShare();
    this.#video = video;
    this.#questionId = this.#run.hostQuestion?.questionId;
  }

  get isReady() {
    return !!this.#video?.isConnected && this.#questionId === this.#run.hostQuestion?.questionId;
  }

  /** Whether the video plays for everybody or is about to, so that a folded panel has to keep it. */
  get isInUse() {
    return this.#isStarting || this.isVideoVisible;
  }

  enableVideoShare() {
    return this.#steps.take(async () => {
      const video = this.#video;
      if (!video) return;
      this.#isStarting = true;
      try {
        if (!this.#producers.length || this.#producers.some(({ closed }) => closed)) await this.#send(video);
        if (!this.isReady) return this.disableVideoShare(); // its question is over
        await this.#room.sendStreamParticipant(true);
        this.isVideoVisible = true;
        this.isRevealVideoVisible = false;
        this.#play(video);
      } finally {
        this.#isStarting = false;
      }
    });
  }

  replayVideoShare() {
    return this.enableVideoShare();
  }

  disableVideoShare() {
    const wasSending = this.#producers.length > 0;
    this.#endSending();
    this.#stop();
    this.isRevealVideoVisible = false;
    if (wasSending) void this.#tellEnd();
  }

  /** Sends picture and sound, or neither. */
  async #send(video: HTMLVideoElement) {
    this.#endSending();
    try {
      for (const track of playedBy(video).getTracks()) {
        const kind = track.kind === "video" ? ProducerKind.TriviaVideo : ProducerKind.TriviaAudio;
        this.#producers.push(await this.#room.send(track, kind));
      }
    } catch (error) {
      this.#endSending();
      throw error;
    }
  }

  #endSending() {
    for (const producer of this.#producers) void this.#room.endSending(producer);
    this.#producers = [];
  }

  /** Plays the video. At its end it goes back to the start and pauses, as the tracks would end with it. */
  #play(video: HTMLVideoElement) {
    const { from, to } = clipOf(this.#run.hostQuestion ?? {}, video.duration);
    video.loop = true;
    video.currentTime = from;
    let last = from;
    clearInterval(this.#timer);
    clearTimeout(this.#start);
    this.#start = setTimeout(() => void video.play().catch(this.#room.handleError), lead);
    const follow = () => {
      const { currentTime } = video;
      if (currentTime < to - look / 1000 && currentTime >= last) last = currentTime;
      else this.#zone.run(() => this.#end());
    };
    this.#timer = this.#zone.runOutsideAngular(() => setInterval(follow, look));
  }

  #end() {
    this.#stop(this.#producers);
    this.isRevealVideoVisible = true;
    void this.#tellEnd();
  }

  /** Tells the room. After a lost connection it has ended the video by itself. */
  async #tellEnd() {
    await this.#room.sendStreamParticipant(false).catch((error: unknown) => {
      if (!isLost(error)) throw error;
    });
  }

  #stop(kept: types.Producer[] = []) {
    clearInterval(this.#timer);
    clearTimeout(this.#start);
    this.#video?.pause();
    this.#producers = kept;
    this.isVideoVisible = false;
  }
}
