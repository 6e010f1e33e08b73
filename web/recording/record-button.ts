/*
 * Offers the recording control in two forms, a button with a timer beside it and a pair of menu
 * items. Both read their state from the shared recorder, so they agree on whether it records, and
 * both hand the press to RecordingAccessService. That service decides whether a press starts,
 * stops or asks the host, so no such choice is made here.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import type { BarItem } from "../room/control-bar/bar-items.ts";
import { isAdmitted } from "../room/page/room-screen.ts";
import { RoomClient } from "../room/room-client.ts";
import { RecordingStatusChipComponent } from "./indicators.ts";
import { RecordingAccessService } from "./recording-access.ts";
import { ScreenRecorder } from "./screen-recorder.ts";

/** Starts and ends the recording, and shows how long it is. It can stand in any bar of the room. */
@Component({
  selector: "record-button",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatTooltip, RecordingStatusChipComponent],
  template: `
    <button
      matButton
      class="vimo-small"
      [disabled]="recorder.isRecordingBusy"
      [attr.aria-busy]="recorder.isRecordingBusy"
      [matTooltip]="access.buttonHint"
      [attr.aria-label]="access.buttonTitle"
      (click)="access.onRecordButton()"
    >
      <mat-icon [class.fill]="recorder.recording || access.isRequestPending">
        {{ recorder.recording ? "stop_circle" : "radio_button_checked" }}
      </mat-icon>
      {{ recorder.recording ? "Stop" : access.isRequestPending ? "Requested" : "Record" }}
    </button>
    <recording-timer />
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: var(--vimo-space-1);
    }
    button {
      --mat-button-text-label-text-color: var(--mat-sys-on-surface);
    }
  `,
})
export class RecordButton {
  readonly access = inject(RecordingAccessService);
  readonly recorder = inject(ScreenRecorder);
}

/** The same as a line of a menu. */
export function recordingItems(): BarItem[] {
  // These calls need an injection context, so the function has to be called within one, such as a
  // field initialiser or a constructor.
  const access = inject(RecordingAccessService);
  const recorder = inject(ScreenRecorder);
  const room = inject(RoomClient);
  return [
    {
      icon: "radio_button_checked",
      caption: "Record",
      // This item and the next take turns by the recorder's state, so they don't show together.
      isShown: () => !recorder.recording && isAdmitted(room),
      press: () => access.onRecordButton(),
    },
    {
      icon: "stop_circle",
      caption: "Stop recording",
      // Admission isn't asked here, so a running recording can be stopped whatever the room says
      // of its user.
      isShown: () => recorder.recording,
      isOn: () => true,
      press: () => access.onRecordButton(),
    },
  ];
}
