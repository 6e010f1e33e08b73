/*
 * Switches to the other camera while my video is on, and steps through the known speakers in a
 * circle. The speaker button appears only with two or more speakers, and its icon is guessed from
 * the label of the selected one. The camera button is disabled while a webcam change is in
 * progress.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { DeviceChoice } from "../devices/device-choice.ts";
import { RoomClient } from "../room-client.ts";

/** Buttons for a phone's other camera, and for its next speaker if it has several. */
@Component({
  selector: "phone-switches",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton],
  template: `
    @if (room._speakers.size > 1) {
      <button matIconButton aria-label="Switch speaker" (click)="toggleMobileAudioRoute()">
        <mat-icon>{{ mobileAudioRouteIcon }}</mat-icon>
      </button>
    }
    <button
      matIconButton
      aria-label="Switch camera"
      [disabled]="room.ME_me?.webcamInProgress"
      (click)="switchMobileCamera()"
    >
      <mat-icon>cameraswitch</mat-icon>
    </button>
  `,
})
export class PhoneSwitches {
  readonly room = inject(RoomClient);
  readonly #devices = inject(DeviceChoice);
  readonly #toasts = inject(ToastService);

  get mobileAudioRouteIcon() {
    const label = this.room.selectedSpeaker?.label.toLowerCase() ?? "";
    // Tested first because a label such as "Bluetooth Headset" would match the next pattern as
    // well. A label that matches neither, or no selected speaker, leads to "volume_up".
    if (label.includes("bluetooth")) return "bluetooth_audio";
    return /headset|headphone|earpiece/.test(label) ? "headphones" : "volume_up";
  }

  async switchMobileCamera() {
    // Without visible video nothing is switched, and a message asks for it to be turned on.
    if (this.room.ME_videoVisible) await this.room.changeWebcam();
    else this.#toasts.toast("Please turn-on your video to switch camera");
  }

  async toggleMobileAudioRoute() {
    const ids = [...this.room._speakers.keys()];
    // With three speakers the last one gives (2 + 1) % 3 = 0, back to the first. A current id that
    // is not in the list gives -1 and so also leads to the first. With no speakers the index is
    // NaN, `next` is undefined and nothing is chosen.
    const next = ids[(ids.indexOf(this.room.selectedSpeakerDeviceId ?? "") + 1) % ids.length];
    if (next) await this.#devices.choose("speaker", next);
  }
}
