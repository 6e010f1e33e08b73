/*
 * Plays a sample on the speaker chosen in the room, with one button to start and stop it. The flag
 * isPlaying decides what the button does and says, and also whether an error is worth telling.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, inject, Input, ViewChild } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../room-client.ts";

/** Plays some music on the chosen speaker. */
@Component({
  selector: "speaker-test",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    <button matButton="tonal" (click)="testSpeaker()">
      <mat-icon>{{ isPlaying ? "stop_circle" : "play_circle" }}</mat-icon>
      {{ isPlaying ? playing : idle }}
    </button>
    <audio #player src="assets/image/sample_audio.mp3" preload="none" (ended)="isPlaying = false"></audio>
  `,
})
export class SpeakerTest {
  readonly #room = inject(RoomClient);
  @Input({ required: true }) idle = "";
  @Input({ required: true }) playing = "";
  @ViewChild("player", { static: true }) player!: ElementRef<HTMLAudioElement>;
  isPlaying = false;

  async testSpeaker() {
    if (this.isPlaying) {
      this.stop();
      return;
    }
    const player = this.player.nativeElement;
    // Set before the first await, so that the button changes at once and another press goes to
    // stop instead of starting again.
    this.isPlaying = true;
    try {
      await this.#room.takeSpeaker(player); // or it would play on another one without a word
      await player.play();
    } catch (error) {
      if (this.isPlaying) this.#room.tellProblem(error, "speaker"); // unless it was stopped while it loaded
      this.isPlaying = false;
    }
  }

  /**
   * Pausing makes a play() that is still pending reject. By the time testSpeaker catches that,
   * isPlaying is false, so no problem is reported. Rewinding lets the next test begin at the
   * start.
   */
  stop() {
    const player = this.player.nativeElement;
    player.pause();
    player.currentTime = 0;
    this.isPlaying = false;
  }
}
