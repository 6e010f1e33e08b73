import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  type ElementRef,
  inject,
  ViewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { isPanelist } from "../../../protocol/room/rules.ts";
import { HoldsFocus } from "../../core/look/holds-focus.ts";
import { Named } from "../../core/look/named.ts";
import { Floating } from "../../room/page/floating.ts";
import { largePlaceOf } from "../../room/page/large-place.ts";
import { PollActions } from "../poll-actions.ts";
import { getPollKey } from "../results-cache.ts";
import { PlacementBlock } from "./placement-block.ts";
import { PollCard } from "./poll-card.ts";
import { VotingStatus } from "./voting-status.ts";

/** The board on which a room votes, and on which its leaders keep the event's polls. */
@Component({
  selector: "new-webinar-poll-details",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, Named, PlacementBlock, PollCard, VotingStatus],
  templateUrl: "./poll-board.html",
  styleUrl: "./poll-board.css",
  hostDirectives: [HoldsFocus],
  host: { class: "panel", role: "region", "aria-label": "Polls" },
})
export class PollBoard implements AfterViewChecked, DoCheck {
  readonly floating = inject(Floating, { self: true, optional: true });
  readonly actions = inject(PollActions);
  readonly pollService = this.actions.pollService;
  readonly keyOf = getPollKey;
  /** Whether I see the poll's links, and decide where it is drawn outside the room. */
  placesPolls = false;
  #wasActive = false;
  #lookedAt = this.#shownThing;
  @ViewChild("list") list!: ElementRef<HTMLElement>;

  constructor() {
    void this.actions.placesPolls().then((isMine) => (this.placesPolls = isMine));
    const timer = setInterval(() => void this.actions.refreshSavedPollsForWebinarBoard(), 2000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  /** Folds into its button when something else is shown to somebody who is done with the poll. */
  ngDoCheck() {
    const before = this.#lookedAt;
    this.#lookedAt = this.#shownThing;
    if (!this.#lookedAt || this.#lookedAt === before || this.floating?.isDocked) return;
    if (this.pollService.pollSelectedAnswerValue !== "" || this.isPanelist) queueMicrotask(() => this.actions.close());
  }

  /** What is shown beside the people on a stage. */
  get #shownThing() {
    const guest = largePlaceOf(this.actions.roomClient);
    return guest === "stage" ? null : guest;
  }

  /** Scrolls to what was just saved, started or ended. */
  ngAfterViewChecked() {
    const list = this.list.nativeElement;
    const { hasActivePoll, activePolls } = this.pollService;
    if (hasActivePoll && !this.#wasActive) list.scrollTop = 0;
    this.#wasActive = hasActivePoll;
    const wanted = this.actions.pollToShow;
    const index = wanted && !hasActivePoll ? activePolls.findIndex(({ pollId }) => pollId === wanted.poll.pollId) : -1;
    const card = list.querySelectorAll<HTMLElement>("poll-card")[index];
    if (!card) return;
    list.scrollTop = card.offsetTop - list.offsetTop;
    if (wanted?.isToStart) card.querySelector<HTMLElement>(".start")?.focus();
    this.actions.pollToShow = null;
  }

  get isPanelist() {
    return isPanelist(this.actions.roomClient.ME_me);
  }
}
