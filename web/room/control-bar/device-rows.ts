/*
 * Shows the devices that DeviceChoice knows for one sort as radio buttons and passes a choice
 * straight back to it. Nothing is stored here: the chosen device, the names and the reason for an
 * empty list are read from that service at each check. A device without a name of its own goes by
 * the label of its sort.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatRadioButton, MatRadioGroup } from "@angular/material/radio";
import { DeviceChoice, type DeviceSort } from "../devices/device-choice.ts";

/** Devices of one kind as rows to choose from, or a line that says why there are none. */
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
    @let devices = choice.of(sort);
    @if (devices.known.size) {
      <mat-radio-group
        [aria-label]="devices.label"
        [value]="devices.chosen"
        (change)="choice.choose(sort, $event.value)"
      >
        @for (device of choice.listOf(sort); track device.deviceId) {
          <mat-radio-button [value]="device.deviceId">{{ device.label || devices.label }}</mat-radio-button>
        }
      </mat-radio-group>
    } @else {
      <p class="muted">{{ choice.whyNone(sort) }}</p>
    }
  `,
})
export class DeviceRows {
  readonly choice = inject(DeviceChoice);
  /**
   * The default only satisfies the type, as a template that uses this must give a sort.
   */
  @Input({ required: true }) sort: DeviceSort = "microphone";
}
