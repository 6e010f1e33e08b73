import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { RoomClient } from "../room-client.ts";
import { levelClass, microphoneState } from "./peer-indicators.ts";

/** Whether a participant's microphone is on, and how loud they speak. */
@Component({
  selector: "peer-microphone",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  styleUrl: "./microphone.css",
  template: `
    @switch (microphoneState(roomClient, peer)) {
      @case ("level") {
        <mat-icon
          [class]="'fill mic-status ' + levelClass(roomClient.PS_peersAudioVolume[peer.id])"
          role="img"
          aria-hidden="false"
          aria-label="Microphone on"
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
  readonly levelClass = levelClass;
  @Input({ required: true }) peer!: PeerRecord;
}
