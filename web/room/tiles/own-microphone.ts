import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../room-client.ts";
import { levelClass } from "./peer-indicators.ts";

/** My microphone in my own tile: shows my voice and switches it. */
@Component({
  selector: "own-microphone",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  styleUrl: "./microphone.css",
  template: `
    @if (roomClient.ME_audioUnmute) {
      <button title="Mute" aria-label="Mute my microphone" (click)="mute.emit()">
        <mat-icon [class]="'fill mic-status ' + levelClass(roomClient.ME_audioVolume)">mic</mat-icon>
      </button>
    } @else if (roomClient.ME_me?.isMutedByHost) {
      <mat-icon class="fill muted-by-host" role="img" aria-label="Muted by the host">mic_off</mat-icon>
    } @else if (roomClient.ME_me) {
      <button title="Unmute" aria-label="Unmute my microphone" (click)="unmute.emit()">
        <mat-icon class="fill muted">mic_off</mat-icon>
      </button>
    }
  `,
})
export class OwnMicrophone {
  readonly roomClient = inject(RoomClient);
  readonly levelClass = levelClass;
  @Output() readonly mute = new EventEmitter<void>();
  @Output() readonly unmute = new EventEmitter<void>();
}
