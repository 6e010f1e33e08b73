import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { DeviceRows } from "./device-rows.ts";
import { MediaActions } from "./media-actions.ts";

@Component({
  selector: "microphone-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [DeviceRows, MatButton, MatIcon],
  styleUrl: "./bar-menu.css",
  template: `
    <h2>Microphone</h2>
    <device-rows
      label="Microphone"
      none="No microphone found"
      [devices]="media.roomClient._mics"
      [chosen]="media.roomClient.selectedMicDeviceId"
      (choose)="media.selectMic($event)"
    />
    <h2>Speaker</h2>
    <device-rows
      label="Speaker"
      none="No speaker found"
      [devices]="media.roomClient._speakers"
      [chosen]="media.roomClient.selectedSpeakerDeviceId"
      (choose)="media.selectSpeaker($event)"
    />
    <button matButton class="settings" (click)="settings.emit()">
      <mat-icon>settings</mat-icon>Audio & Video Settings
    </button>
  `,
})
export class MicrophoneMenu {
  readonly media = inject(MediaActions);
  @Output() readonly settings = new EventEmitter<void>();
}
