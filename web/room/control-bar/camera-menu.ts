/*
 * Draws the content of the camera panel: background tiles, the cameras, a switch for who sees my
 * video and a way to the full settings. It keeps no state of its own, as the template reads the
 * room and the background service directly. The tiles need a webcam in the room and a list of
 * images that isn't empty; the switch needs me to be admitted. A press on the settings button is
 * only emitted, so the parent decides what opens.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { BackgroundTiles } from "../devices/background-tiles.ts";
import { isAdmitted } from "../page/room-screen.ts";
import { VbService } from "../devices/virtual-background.ts";
import { RoomClient } from "../room-client.ts";
import { DeviceRows } from "./device-rows.ts";
import { PrivateSwitch } from "./private-switch.ts";

@Component({
  selector: "camera-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BackgroundTiles, DeviceRows, MatButton, MatIcon, PrivateSwitch],
  styleUrl: "./bar-menu.css",
  styles: ":host { width: min(388px, calc(100vw - 48px)); }",
  template: `
    @if (room._webcams.size && vbService.listOfAllVBImgs.length) {
      <h2>Virtual Background</h2>
      <background-tiles />
    }
    <h2>Camera</h2>
    <device-rows sort="camera" />
    @if (isAdmitted(room)) {
      <h2>Private Video Share</h2>
      <private-switch
        text="Only my group sees my video"
        [isOn]="room.ME_privateVideo"
        [isAllowed]="room.Event_isPrivateVideoEnabled"
        (switched)="room.privateVideoStatusCheckBoxChange(false, $event)"
      />
    }
    <button matButton class="settings" (click)="settings.emit()">
      <mat-icon>settings</mat-icon>Audio & Video Settings
    </button>
  `,
})
export class CameraMenu {
  readonly room = inject(RoomClient);
  readonly vbService = inject(VbService);
  /**
   * A template reaches only members of its class, so the imported function is made one.
   */
  readonly isAdmitted = isAdmitted;
  @Output() readonly settings = new EventEmitter<void>();
}
