/*
 * Shows the standings as a list and lets rows glide when their order changes. An input change
 * first measures where the rows stand, then Angular redraws the list, and the check after it
 * compares old and new places and animates the difference. The measured places are used for one
 * check only, so later checks without new inputs do not even measure.
 */
import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import type { LeaderboardRow } from "../../../protocol/room/trivia.ts";
import { LongList } from "../../core/long-list.ts";
import { tintOf } from "../../core/look/avatar.ts";
import { formatClockLabel } from "../../core/dates/clock-labels.ts";
import { TwoInitialsPipe } from "./display-pipes.ts";

/** The groups by rank. A row slides to its new place. */
@Component({
  selector: "leaderboard-rows",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LongList, MatIcon, MatIconButton, MatTooltip, TwoInitialsPipe],
  templateUrl: "./leaderboard-rows.html",
  styleUrl: "./leaderboard-rows.css",
})
export class LeaderboardRows implements OnChanges, AfterViewChecked {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  @Input({ required: true }) rows: readonly LeaderboardRow[] = [];
  @Input() myGroupId: string | null = null;
  /** Whether to show the number of right answers. */
  @Input() hasScores = true;
  /** Whether a group's results can be opened. */
  @Input() opens: (groupId: string) => boolean = () => false;
  @Output() readonly openResults = new EventEmitter<string>();
  readonly formatClockLabel = formatClockLabel;
  readonly tintOf = tintOf;
  #before: Map<string, number> | null = null;

  ngOnChanges() {
    // Runs before this component's template is updated, so the page still has the old order. At
    // first there are no rows, and the empty map starts no animation.
    this.#before = this.#places();
  }

  ngAfterViewChecked() {
    const before = this.#before;
    this.#before = null;
    if (!before?.size || matchMedia("(prefers-reduced-motion: reduce)").matches) return;
    for (const [id, top] of this.#places()) {
      // A row that moves from 80 to 40 gets 40: it starts 40 pixels below its new place and slides
      // up. A new row has no old place, gets 0 and stays still.
      const way = (before.get(id) ?? top) - top;
      if (way)
        this.#rowOf(id)?.animate({ translate: [`0 ${String(way)}px`, "0 0"] }, { duration: 500, easing: "ease" });
    }
  }

  #places() {
    const rows = [...this.#element.querySelectorAll<HTMLElement>("li")];
    // offsetTop ignores transforms, so a row that is still sliding is measured at its final place.
    return new Map(rows.map((row) => [row.dataset["group"] ?? "", row.offsetTop]));
  }

  #rowOf(id: string) {
    return this.#element.querySelector(`li[data-group="${CSS.escape(id)}"]`);
  }
}
