import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { PollLetter } from "../../protocol/poll-record.ts";

/** An option to vote for. The whole bar is the button, and its fill the option's share of the votes. */
@Component({
  selector: "button[optionBar]",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  host: { type: "button", "[class.mine]": "isMine", "[attr.aria-pressed]": "isMine" },
  styleUrl: "./option-bar.css",
  template: `
    <span class="share" [style.width]="share"></span>
    <span class="letter">{{ letter }}</span>
    <span class="grow" dir="auto"><ng-content /></span>
    @if (isMine) {
      <mat-icon class="fill">check_circle</mat-icon>
    }
  `,
})
export class OptionBar {
  @Input({ required: true }) letter: PollLetter = "A";
  /** Its share in percent. */
  @Input() share = "0%";
  /** Whether I voted for it. */
  @Input() isMine = false;
}
