/*
 * Shows a question's video and a button that plays or pauses its chosen part. The video element
 * arrives through `offer` once it has loaded, and until then there is no button. While it plays, a
 * timer compares its position with the end of the part, then stops it and goes back to the
 * beginning. Playing ends through `#stop` in each case: by the button, at the part's end, for
 * another question or when the component goes.
 */
import {
  ChangeDetectionStrategy,
  Component,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { clipOf } from "../../../protocol/question-clip.ts";
import type { ShownQuestion } from "../../../protocol/trivia-question.ts";
import { QuestionVideo } from "../media/question-media-video.ts";

/**
 * Milliseconds between two looks at the position of a playing video.
 */
const look = 50;

/** A question's video for somebody who plays alone. They can play its part as often as they like. */
@Component({
  selector: "campus-clip",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, QuestionVideo],
  template: `
    <question-media-video
      [questionId]="question.questionId"
      [mediaType]="question.clip?.questionVideo ? 'm3u8' : 'local'"
      [link]="question.clip?.questionVideo"
      [volume]="1"
      (loaded)="offer($event)"
    />
    @if (video) {
      <button matButton="tonal" type="button" class="vimo-small" (click)="toggle(video)">
        <mat-icon>{{ isPlaying ? "pause" : "play_arrow" }}</mat-icon>{{ isPlaying ? "Pause video" : "Play video" }}
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-2);
    }
    button {
      justify-self: center;
    }
  `,
})
export class CampusClip implements OnChanges, OnDestroy {
  readonly #zone = inject(NgZone);
  @Input({ required: true }) question!: ShownQuestion;
  video: HTMLVideoElement | null = null;
  isPlaying = false;
  #questionId = "";
  #timer: ReturnType<typeof setInterval> | undefined;

  /** Loads another question's video. After a lost connection the same question may come again. */
  ngOnChanges() {
    if (this.question.questionId === this.#questionId) return;
    this.#questionId = this.question.questionId;
    // Before `video` is emptied, as `#stop` pauses the element that is still held there.
    this.#stop();
    this.video = null;
  }

  ngOnDestroy() {
    this.#stop();
  }

  offer(video: HTMLVideoElement) {
    this.video = video;
    video.currentTime = this.#part(video).from;
  }

  async toggle(video: HTMLVideoElement) {
    if (this.isPlaying) {
      this.#stop();
      return;
    }
    // Set before `play()` resolves, so that a second click while the video still loads stops it.
    this.isPlaying = true;
    // Outside the zone, as twenty looks a second would otherwise each set off change detection.
    this.#timer = this.#zone.runOutsideAngular(() => setInterval(() => this.#watch(video), look));
    // `play()` also rejects if the browser refuses it or a pause interrupts it. Then the button
    // offers to play again.
    await video.play().catch(() => this.#stop());
  }

  /** Plays only the chosen part, as the answer may come right after it. */
  #watch(video: HTMLVideoElement) {
    const { from, to } = this.#part(video);
    // Stops one look early, as the next one could come after the end: a part up to 12 s stops from
    // 11.95 s on.
    if (!video.ended && video.currentTime < to - look / 1000) return;
    // Back in the zone, so that the button changes at once.
    this.#zone.run(() => this.#stop());
    video.currentTime = from;
  }

  #part(video: HTMLVideoElement) {
    return clipOf(this.question.clip ?? {}, video.duration);
  }

  #stop() {
    clearInterval(this.#timer);
    this.video?.pause();
    this.isPlaying = false;
  }
}
