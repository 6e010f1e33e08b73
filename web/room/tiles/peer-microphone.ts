import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { RoomClient } from "../room-client.ts";
import { microphoneState } from "./peer-indicators.ts";
import { VoiceLevel } from "./voice-level.ts";

/** Whether a participant's microphone is on, and how loud they speak. */
@Component({
  selector: "peer-microphone",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, VoiceLevel],
  styleUrl: "./microphone.css",
  template: `
    @switch (microphoneState(roomClient, peer)) {
      @case ("level") {
        <mat-icon class="fill mic-status" [voiceOf]="peer.id" role="img" aria-hidden="false" aria-label="Microphone on"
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
  readonly roomClient = inject(RoomClient);
  readonly microphoneState = microphoneState;
  @Input({ required: true }) peer!: PeerRecord;
}
