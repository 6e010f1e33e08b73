/*
 * Draws one button per value and emits the value that was clicked. It keeps no choice of its own:
 * a button looks pressed while its value is in `chosen`, so nothing changes on screen until the
 * parent updates that list. Whether one or several values may be chosen is therefore up to the
 * parent.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";

/** Answers to one question as buttons. Its content says what is wrong with the choice. */
@Component({
  selector: "chip-row",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { role: "group", "[attr.aria-label]": "heading" },
  template: `
    <h3>{{ heading }}</h3>
    <div>
      @for (value of values; track value) {
        <button type="button" [attr.aria-pressed]="chosen.includes(value)" (click)="choose.emit(value)">
          {{ value }}
        </button>
      }
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-2);
    }
    h3 {
      font: var(--mat-sys-label-medium);
    }
    div {
      display: flex;
      flex-wrap: wrap;
      gap: var(--vimo-space-2);
    }
    button {
      min-width: 44px;
      min-height: 32px;
      padding: 0 var(--vimo-space-3);
      border: 0;
      border-radius: var(--mat-sys-corner-full);
      background: var(--mat-sys-surface-container-high);
      color: inherit;
      font: var(--mat-sys-label-large);
      cursor: pointer;
    }
    button:hover:not([aria-pressed="true"]) {
      background: var(--mat-sys-surface-container-highest);
    }
    [aria-pressed="true"] {
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
    }
  `,
})
export class ChipRow<Value extends string | number> {
  @Input({ required: true }) heading = "";
  /**
   * The values should differ from each other, since the template tracks the buttons by them.
   */
  @Input({ required: true }) values: readonly Value[] = [];
  @Input({ required: true }) chosen: readonly Value[] = [];
  /**
   * Emits for a pressed button too, which lets a parent take the value out again.
   */
  @Output() readonly choose = new EventEmitter<Value>();
}
