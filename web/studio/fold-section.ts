/*
 * Folds projected content under a labelled summary row by means of the browser's own `details`
 * element, so no click handler is needed here. `isOpen` is bound one way: a click on the summary
 * folds the element but leaves the field as the parent set it.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";

/** A part of a panel that can be folded away. */
@Component({
  selector: "fold-section",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  styles: `
    :host {
      display: block;
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    summary {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 44px;
      font: var(--mat-sys-title-small);
      list-style: none;
      cursor: pointer;
    }
    details[open] mat-icon {
      rotate: 180deg;
    }
    .content {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 14px;
      padding-bottom: 16px;
    }
  `,
  template: `
    <details [open]="isOpen">
      <summary>{{ label }}<mat-icon>keyboard_arrow_down</mat-icon></summary>
      <div class="content"><ng-content /></div>
    </details>
  `,
})
export class FoldSection {
  /**
   * Required in templates; the empty string only gives the field a start value.
   */
  @Input({ required: true }) label = "";
  /** Whether it is open at first. */
  @Input() isOpen = true;
}
