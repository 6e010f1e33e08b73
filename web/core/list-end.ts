import { ChangeDetectionStrategy, Component, input, model } from "@angular/core";
import { WhenSeen } from "./when-seen.ts";

/** So many rows are drawn at first, and so many more each time. */
export const atOnce = 50;

/** Ends a list whose rows have many heights: its template draws as many as are `shown`, and more when one scrolls here. */
@Component({
  selector: "list-end",
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [WhenSeen],
  template: `
    <!-- A new mark for each part: it may be in sight again. -->
    @for (end of [shown()]; track end) {
      @if (end < length()) {
        <span (whenSeen)="shown.set(end + atOnce)"></span>
      }
    }
  `,
})
export class ListEnd {
  readonly atOnce = atOnce;
  readonly length = input.required<number>();
  readonly shown = model.required<number>();
}
