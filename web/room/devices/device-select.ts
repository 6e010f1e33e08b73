/*
 * Shows one sort of device in a Material select and passes a pick on to DeviceChoice, which
 * supplies the list, the label and the current choice. The component keeps no choice of its own,
 * so the select follows when the device is changed elsewhere.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { MatFormField, MatPrefix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatOption, MatSelect } from "@angular/material/select";
import { DeviceChoice, type DeviceSort } from "./device-choice.ts";

/** One kind of device as a drop-down list. */
@Component({
  selector: "device-select",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatFormField, MatIcon, MatOption, MatPrefix, MatSelect],
  styles: ":host, mat-form-field { display: block; }",
  template: `
    @let devices = choice.of(sort);
    <mat-form-field>
      <mat-icon matIconPrefix>{{ devices.icon }}</mat-icon>
      <mat-select
        [aria-label]="devices.label"
        [placeholder]="'Select ' + devices.label"
        [value]="devices.chosen"
        (valueChange)="choose($event)"
      >
        @for (device of choice.listOf(sort); track device.deviceId) {
          <mat-option [value]="device.deviceId">{{ device.label || devices.label }}</mat-option>
        }
      </mat-select>
    </mat-form-field>
  `,
})
export class DeviceSelect {
  readonly choice = inject(DeviceChoice);
  @Input({ required: true }) sort: DeviceSort = "microphone";
  @Output() readonly changed = new EventEmitter<void>();

  /**
   * Emits only once DeviceChoice has finished, so a listener runs after the switch and not during
   * it. If the switch rejects, changed isn't emitted.
   */
  async choose(deviceId: string) {
    await this.choice.choose(this.sort, deviceId);
    this.changed.emit();
  }
}
