/*
 * Shows the live leaderboard in a side panel that is hidden on windows below 1280 pixels. It only
 * passes the game's standings on to the shared rows component and keeps no state of its own. No
 * opens input is given, so the default applies and no group's results can be opened from here.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { TriviaGame } from "../trivia-game.ts";
import { LeaderboardRows } from "./leaderboard-rows.ts";

/** The standings beside the groups, while a game runs. */
@Component({
  selector: "trivia-standings",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LeaderboardRows],
  template: `
    <section class="panel" aria-labelledby="standings-heading">
      <header><h2 id="standings-heading">Leaderboard</h2></header>
      <leaderboard-rows
        class="scroll"
        [rows]="trivia.TS_leaderboardDataStatus"
        [myGroupId]="roomClient.ME_me?.isTriviaHost ? null : roomClient.GS_myGroupId"
      />
    </section>
  `,
  styles: `
    :host {
      width: var(--vimo-panel);
      min-height: 0;
    }
    section {
      max-height: 100%;
    }
    /* Elsewhere the panel shows them */
    @media (max-width: 1279px) {
      :host {
        display: none;
      }
    }
    leaderboard-rows {
      padding: var(--vimo-space-1) var(--vimo-space-2) var(--vimo-space-3);
    }
  `,
})
export class TriviaStandings {
  /**
   * Tells the template whose row is whose: a host passes null as group id, others pass their own.
   */
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaGame);
}
