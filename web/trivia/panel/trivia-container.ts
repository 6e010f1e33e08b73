import { ChangeDetectionStrategy, Component, DestroyRef, type DoCheck, inject } from "@angular/core";
import { TriviaRole } from "../../../protocol/enumerations.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { RoomClient } from "../../room/room-client.ts";
import { TriviaHostPeer } from "../game/trivia-host-peer.ts";
import { TriviaService } from "../trivia-service.ts";
import { hasPanel } from "./panel-view.ts";
import { TriviaPanelComponent } from "./trivia-panel.ts";

/** The same as in the style sheet. */
const leastWidth = 440;

/** What a trivia room has beside its groups: the panel or, for people who only watch, the game's host. */
@Component({
  selector: "trivia-container",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [TriviaHostPeer, TriviaPanelComponent],
  template: `
    @if (hasPanel) {
      <trivia-panel />
    } @else if (isWatching) {
      <trivia-host-peer />
    }
  `,
  styleUrl: "./trivia-container.css",
  host: { "[class.isOpen]": "hasPanel && trivia.TS_triviapanelstate" },
})
export class TriviaContainer implements DoCheck {
  readonly trivia = inject(TriviaService);
  readonly #room = inject(RoomClient);
  readonly #sidePanel = inject(SidePanel);
  /** When the last game began that this page has shown. */
  #startedAt = 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.#sidePanel.opposite = 0));
  }

  ngDoCheck() {
    const isBeside = this.hasPanel && this.trivia.TS_triviapanelstate && innerWidth >= 820;
    this.#sidePanel.opposite = isBeside ? Math.max(leastWidth, innerWidth * 0.35) : 0;
    const { TS_isTriviaStatus, startedAt } = this.trivia;
    if (!this.hasPanel || !TS_isTriviaStatus || startedAt === this.#startedAt) return;
    this.#startedAt = startedAt;
    // Closes a side panel that would cover the first question while its time runs.
    if (this.#sidePanel.covers) queueMicrotask(() => this.#sidePanel.makeWay());
  }

  get hasPanel() {
    const { ME_me: me, GS_myGroupId } = this.#room;
    const game = { isRunning: this.trivia.TS_isTriviaStatus, hasEnded: this.trivia.TS_viewLeaderboardValue };
    return me !== null && GS_myGroupId !== null && hasPanel(me, game, this.trivia.TS_triviaHostPanel);
  }

  get isWatching() {
    return this.trivia.TS_isTriviaStatus && this.#room.ME_me?.triviaRole === TriviaRole.TriviaNotPlaying;
  }
}
