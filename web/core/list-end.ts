import { ChangeDetectionStrategy, Component, input, model } from "@angular/core";
import { WhenSeen } from "./when-seen.ts";

/** The rows that are drawn at first, and that are added each time. */
export const atOnce = 50;

/** The end of a list with rows of different heights. It draws as many as are `shown`, and more when it is in sight. */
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
