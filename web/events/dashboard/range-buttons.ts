/*
 * Offers three ranges of days and emits the one that is clicked. The highlighted button follows
 * the range that the parent passes in, so the parent should take over an emitted choice and hand
 * it back.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatButtonToggle, MatButtonToggleGroup } from "@angular/material/button-toggle";
import type { CalendarRange } from "../../../protocol/rest/event-list-calls.ts";

/** Buttons for a calendar's ranges. None is chosen while another day is picked. */
@Component({
  selector: "range-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButtonToggle, MatButtonToggleGroup],
  template: `
    <mat-button-toggle-group aria-label="Days" [value]="range">
      @for (choice of ranges; track choice.range) {
        <mat-button-toggle
          [value]="choice.range"
          [class.cal-range--on]="choice.range === range"
          (click)="chosen.emit(choice.range)"
        >
          {{ choice.name }}
        </mat-button-toggle>
      }
    </mat-button-toggle-group>
  `,
  styles: "mat-button-toggle-group { display: flex; }",
})
export class RangeButtons {
  @Input({ required: true }) range!: CalendarRange;
  /**
   * Bound to the click and not to a change of value, so clicking the chosen range emits it again.
   */
  @Output() readonly chosen = new EventEmitter<CalendarRange>();

  readonly ranges: { range: CalendarRange; name: string }[] = [
    { range: "today", name: "Today" },
    { range: "tomorrow", name: "Tomorrow" },
    { range: "2day", name: "in 2 days" },
  ];
}
