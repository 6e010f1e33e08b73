import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatRadioButton, MatRadioGroup } from "@angular/material/radio";
import { byDeviceId } from "../devices/by-device-id.ts";

/** One kind of device as rows to choose from, or a line that says there is none. */
@Component({
  selector: "device-rows",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatRadioButton, MatRadioGroup],
  styles: `
    mat-radio-group {
      display: grid;
    }
    mat-radio-button {
      min-height: 36px;
    }
  `,
  template: `
    @if (devices.size) {
      <mat-radio-group [aria-label]="label" [value]="chosen" (change)="choose.emit($event.value)">
        @for (device of byDeviceId(devices); track device.deviceId) {
          <mat-radio-button [value]="device.deviceId">{{ device.label || label }}</mat-radio-button>
        }
      </mat-radio-group>
    } @else {
      <p class="muted">{{ none }}</p>
    }
  `,
})
export class DeviceRows {
  readonly byDeviceId = byDeviceId;
  @Input({ required: true }) devices = new Map<string, MediaDeviceInfo>();
  @Input({ required: true }) chosen: string | null = null;
  @Input({ required: true }) label = "";
  @Input({ required: true }) none = "";
  @Output() readonly choose = new EventEmitter<string>();
}
