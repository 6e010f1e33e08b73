/*
 * Runs a microphone test through three states: idle, recording, playing. testMic opens the stream,
 * #record collects its sound until the timer stops it, #play plays the clip, and end releases
 * everything and returns to idle. Failures and destruction lead to end as well. The abort signal
 * tells the asynchronous steps that the component is gone.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type ElementRef,
  inject,
  NgZone,
  type OnDestroy,
  ViewChild,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { deviceProblem } from "../client/device-problem.ts";
import { RoomClient } from "../room-client.ts";

/**
 * In milliseconds. The caption for recording names the same ten seconds, so change both together.
 */
const length = 10_000;

/** Records ten seconds of the chosen microphone and plays them back. */
@Component({
  selector: "microphone-test",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    <button matButton="tonal" [disabled]="state !== 'idle'" (click)="testMic()">
      <mat-icon>{{ state === "playing" ? "volume_up" : "mic" }}</mat-icon>
      {{ captions[state] }}
    </button>
    @if (problem) {
      <p class="muted" role="alert">{{ problem }}</p>
    }
    <audio #player (ended)="end()"></audio>
  `,
})
export class MicrophoneTest implements OnDestroy {
  readonly #room = inject(RoomClient);
  readonly #zone = inject(NgZone);
  readonly #closed = new AbortController();
  @ViewChild("player", { static: true }) player!: ElementRef<HTMLAudioElement>;

  readonly captions = {
    idle: "Test Mic",
    recording: "Recording… speak for 10 seconds",
    playing: "Playing what you said…",
  };
  state: keyof typeof this.captions = "idle";
  problem = "";
  #stream: MediaStream | null = null;

  ngOnDestroy() {
    // Aborts before cleaning up, so that any step that resumes later sees the signal.
    this.#closed.abort();
    this.end();
  }

  async testMic() {
    this.problem = "";
    this.state = "recording";
    try {
      const deviceId = this.#room.selectedMicDeviceId;
      // With "exact" the browser refuses instead of quietly taking another microphone, which would
      // make the test say nothing about the chosen one.
      const stream = await navigator.mediaDevices.getUserMedia({
        audio: deviceId ? { deviceId: { exact: deviceId } } : true,
      });
      this.#stream = stream;
      // The permission prompt may outlast the component. A stream that arrives too late is stopped
      // at once, or the microphone would stay on.
      if (this.#closed.signal.aborted) this.end();
      else this.#record(stream);
    } catch (error) {
      this.problem = deviceProblem(error, "microphone");
      this.end();
    }
  }

  #record(stream: MediaStream) {
    const recorder = new MediaRecorder(stream);
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => chunks.push(data);
    // Enters the Angular zone, so that the change to "playing" is drawn even if the event arrives
    // outside it.
    recorder.onstop = () => this.#zone.run(() => this.#play(new Blob(chunks, { type: recorder.mimeType })));
    recorder.start();
    const timer = setTimeout(() => recorder.stop(), length);
    this.#closed.signal.addEventListener("abort", () => clearTimeout(timer));
  }

  #play(clip: Blob) {
    // Stopping the tracks also ends the recorder, so onstop can still fire after destruction.
    if (this.#closed.signal.aborted) return;
    this.state = "playing";
    this.player.nativeElement.src = URL.createObjectURL(clip);
    this.player.nativeElement.play().catch(() => this.end());
  }

  end() {
    this.#stream?.getTracks().forEach((track) => track.stop());
    this.#stream = null;
    // An object URL keeps its clip in memory until it is revoked, so each clip is let go before
    // the next test.
    if (this.player.nativeElement.src) URL.revokeObjectURL(this.player.nativeElement.src);
    this.player.nativeElement.removeAttribute("src");
    this.state = "idle";
  }
}
