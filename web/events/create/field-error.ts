/*
 * Shows an icon and a message in the theme's error colour, announced as an alert, and renders
 * nothing while there is no message.
 */
import { ChangeDetectionStrategy, Component, input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";

/** An error under a control that isn't a form field. */
@Component({
  selector: "field-error",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    @if (text()) {
      <p role="alert"><mat-icon class="fill" aria-hidden="true">error</mat-icon>{{ text() }}</p>
    }
  `,
  styles: `
    p {
      --vimo-icon: 16px;
      display: flex;
      gap: 4px;
      padding-top: 4px;
      font: var(--mat-sys-body-small);
      color: var(--mat-sys-error);
    }
    mat-icon {
      flex: none;
    }
  `,
})
export class FieldError {
  /**
   * Required, so a parent without an error passes an empty string.
   */
  readonly text = input.required<string>();
}
