import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { EventKind } from "../../../protocol/enumerations.ts";
import { RoomClient } from "../room-client.ts";
import { DeviceRows } from "./device-rows.ts";
import { EchoMenu } from "./echo-menu.ts";

@Component({
  selector: "microphone-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [DeviceRows, EchoMenu, MatButton, MatIcon],
  styleUrl: "./bar-menu.css",
  template: `
    @if (!onlyListens) {
      <h2>Microphone</h2>
      <device-rows sort="microphone" />
    }
    <h2>Speaker</h2>
    <device-rows sort="speaker" />
    @if (hasEcho) {
      <echo-menu />
    }
    <button matButton class="settings" (click)="settings.emit()">
      <mat-icon>settings</mat-icon>{{ onlyListens ? "Audio Settings" : "Audio & Video Settings" }}
    </button>
  `,
})
export class MicrophoneMenu {
  /** Whether there is no microphone to choose, as for a webinar's audience. */
  @Input() onlyListens = false;
  @Output() readonly settings = new EventEmitter<void>();
  readonly #room = inject(RoomClient);

  /** Whether to offer the menu for echoes, for presenters who sit side by side. A meeting has a button for it. */
  get hasEcho() {
    return !this.onlyListens && this.#room.Event_mode === EventKind.Webinar && this.#room.GS_panelGroupPeers.length > 0;
  }
}
