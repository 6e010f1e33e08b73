/*
 * Shows one icon for the microphone state it is given, and decides nothing itself. The voiceOf
 * directive gets the peer's id in the "level" case alone, as there is no loudness to follow in the
 * others. Each icon has a role and a label and turns aria-hidden off, so that a screen reader can
 * tell the states apart.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { MicrophoneState } from "./peer-indicators.ts";
import { VoiceOf } from "./voice-of.ts";

/** Whether a participant's microphone is on, and how loud they speak. */
@Component({
  selector: "peer-microphone",
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [MatIcon, VoiceOf],
  styleUrl: "./microphone.css",
  template: `
    @switch (state) {
      @case ("level") {
        <mat-icon class="fill mic-status" [voiceOf]="peerId" role="img" aria-hidden="false" aria-label="Microphone on"
          >mic</mat-icon
        >
      }
      @case ("loading") {
        <mat-icon role="img" aria-hidden="false" aria-label="Sound is being connected">hourglass_empty</mat-icon>
      }
      @case ("mutedByHost") {
        <mat-icon class="fill muted-by-host" role="img" aria-hidden="false" aria-label="Muted by the host"
          >mic_off</mat-icon
        >
      }
      @case ("muted") {
        <mat-icon class="fill muted" role="img" aria-hidden="false" aria-label="Muted">mic_off</mat-icon>
      }
    }
  `,
})
export class PeerMicrophone {
  @Input({ required: true }) peerId = "";
  /**
   * Null matches no case, so nothing is drawn. With OnPush, a new state has to arrive through this
   * input to be seen.
   */
  @Input({ required: true }) state: MicrophoneState | null = null;
}
