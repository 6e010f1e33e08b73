import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { DeviceRows } from "./device-rows.ts";

@Component({
  selector: "microphone-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [DeviceRows, MatButton, MatIcon],
  styleUrl: "./bar-menu.css",
  template: `
    @if (!onlyListens) {
      <h2>Microphone</h2>
      <device-rows sort="microphone" />
    }
    <h2>Speaker</h2>
    <device-rows sort="speaker" />
    <button matButton class="settings" (click)="settings.emit()">
      <mat-icon>settings</mat-icon>{{ onlyListens ? "Audio Settings" : "Audio & Video Settings" }}
    </button>
  `,
})
export class MicrophoneMenu {
  /** A webinar's audience has no microphone to choose. */
  @Input() onlyListens = false;
  @Output() readonly settings = new EventEmitter<void>();
}
