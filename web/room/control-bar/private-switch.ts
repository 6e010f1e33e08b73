/*
 * Shows a checkbox whose tick comes from isOn alone, and asks the parent for the opposite value
 * when it is clicked.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatCheckbox } from "@angular/material/checkbox";

/** A checkbox that follows the room's answer, and not the press. */
@Component({
  selector: "private-switch",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatCheckbox],
  template: `
    <mat-checkbox [checked]="isOn" [disabled]="!isAllowed && !isOn" (click)="ask($event)">{{ text }}</mat-checkbox>
    @if (!isAllowed) {
      <p class="muted">Switched off for everyone in this event.</p>
    }
  `,
})
export class PrivateSwitch {
  @Input({ required: true }) text = "";
  @Input({ required: true }) isOn = false;
  @Input({ required: true }) isAllowed = false;
  @Output() readonly switched = new EventEmitter<boolean>();

  ask(click: Event) {
    // Stops the checkbox from ticking itself before isOn changes.
    click.preventDefault();
    // Switching off stays possible after permission is withdrawn; only switching on needs it.
    if (this.isAllowed || this.isOn) this.switched.emit(!this.isOn);
  }
}
