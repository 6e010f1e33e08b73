/*
 * Explains an empty device list by the state that the room client holds in deviceAccess for the
 * given sort. While it is looking nothing is shown, so no message flashes up; "refused" and "busy"
 * come with a button that asks again for this sort alone, and any state not listed counts as none
 * found. The component stores no state, so the message changes when deviceAccess does.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { desktopBridge } from "../../core/bridge.ts";
import { isAndroidWebView, isIOSWebView } from "../../core/device.ts";
import { RoomClient } from "../room-client.ts";

/**
 * The keys are also the type of the sort input, so a new kind here widens what a parent may pass.
 * Each must be a kind that deviceAccess and askForDevices know too.
 */
const kinds = {
  microphone: { icon: "mic_off", none: "No microphone found. Connect one to be heard." },
  camera: { icon: "videocam_off", none: "No camera found." },
};

/** Whether this is an app, which has no address bar. */
const isInApp = !!desktopBridge() || isIOSWebView || isAndroidWebView;

/** Stands in place of a list of devices: why there are none to choose, and what to do. */
@Component({
  selector: "missing-device",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  host: { role: "status" },
  template: `
    @switch (room.deviceAccess[sort]) {
      @case ("looking") {}
      @case ("asking") {
        <mat-icon>touch_app</mat-icon>
        <span
          >Your browser asks whether Vimo may use your microphone and camera. Choose “Allow” to be seen and heard.</span
        >
      }
      @case ("refused") {
        <mat-icon>block</mat-icon>
        <span>Your {{ sort }} is blocked. {{ remedy }}, then try again.</span>
        <button matButton="tonal" class="vimo-small" (click)="room.askForDevices([sort])">Try again</button>
      }
      @case ("busy") {
        <mat-icon>{{ kind.icon }}</mat-icon>
        <span>Your {{ sort }} is in use by another program. Close that program, then try again.</span>
        <button matButton="tonal" class="vimo-small" (click)="room.askForDevices([sort])">Try again</button>
      }
      @default {
        <mat-icon>{{ kind.icon }}</mat-icon>
        <span>{{ kind.none }}</span>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      min-height: var(--vimo-field); /* as the list that may take its place */
      color: var(--mat-sys-on-surface-variant);
    }
    mat-icon,
    button {
      flex: none;
    }
  `,
})
export class MissingDevice {
  readonly room = inject(RoomClient);
  /**
   * The initial value only satisfies the type, as a parent has to bind this input.
   */
  @Input({ required: true }) sort: keyof typeof kinds = "microphone";

  /**
   * Goes into the middle of "Your camera is blocked. …, then try again.", hence the capital letter
   * and no full stop.
   */
  readonly remedy = isInApp
    ? "Allow it for Vimo in your system’s privacy settings"
    : "Allow it with the icon beside the page’s address";

  /**
   * A getter, because sort is bound only after construction and may change later.
   */
  get kind() {
    return kinds[this.sort];
  }
}
