/*
 * Draws one button with both words side by side and marks the one in force. The state is a two-way
 * model: a click flips it, and the parent bound to it gets the new value.
 */
import { ChangeDetectionStrategy, Component, input, model } from "@angular/core";

/** A setting that shows both its options. A press anywhere on it changes to the other one. */
@Component({
  selector: "two-option-switch",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <button type="button" role="switch" [attr.aria-checked]="on()" [attr.aria-label]="label()" (click)="on.set(!on())">
      <span [class.select]="!on()">{{ off() }}</span>
      <span [class.select]="on()">{{ option() }}</span>
    </button>
  `,
  styles: `
    button {
      display: flex;
      gap: 2px;
      padding: 2px;
      border: 0;
      border-radius: var(--mat-sys-corner-small);
      background: var(--mat-sys-surface-container-high);
      font: var(--mat-sys-label-medium);
      color: var(--mat-sys-on-surface-variant);
      cursor: pointer;
    }
    span {
      padding: 0 12px;
      border-radius: 8px;
      line-height: 28px;
      transition: background var(--vimo-fast) var(--vimo-ease);
    }
    .select {
      background: var(--mat-sys-surface-bright);
      color: var(--mat-sys-on-surface);
      box-shadow: var(--mat-sys-level1);
    }
  `,
})
export class TwoOptionSwitch {
  /**
   * Read out in place of the two visible words, so it should describe the state when on, such as
   * "Lobby locked" with "Locked".
   */
  readonly label = input.required<string>();
  /** The words for off and on. */
  readonly off = input.required<string>();
  readonly option = input.required<string>();
  /**
   * Required, so there is no default: the parent decides the first state.
   */
  readonly on = model.required<boolean>();
}
