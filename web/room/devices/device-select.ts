import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatFormField, MatPrefix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatOption, MatSelect } from "@angular/material/select";
import { byDeviceId } from "./by-device-id.ts";

/** One kind of device as a drop-down list. */
@Component({
  selector: "device-select",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatFormField, MatIcon, MatOption, MatPrefix, MatSelect],
  styles: ":host, mat-form-field { display: block; }",
  template: `
    <mat-form-field>
      <mat-icon matIconPrefix>{{ icon }}</mat-icon>
      <mat-select [aria-label]="label" [placeholder]="placeholder" [value]="chosen" (valueChange)="choose.emit($event)">
        @for (device of byDeviceId(devices); track device.deviceId) {
          <mat-option [value]="device.deviceId">{{ device.label || label }}</mat-option>
        }
      </mat-select>
    </mat-form-field>
  `,
})
export class DeviceSelect {
  readonly byDeviceId = byDeviceId;
  @Input({ required: true }) devices = new Map<string, MediaDeviceInfo>();
  @Input({ required: true }) chosen: string | null = null;
  @Input({ required: true }) icon = "";
  @Input({ required: true }) label = "";
  @Input({ required: true }) placeholder = "";
  @Output() readonly choose = new EventEmitter<string>();
}
