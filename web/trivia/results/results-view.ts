import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../../room/room-client.ts";
import { GameRun } from "../game/game-run.ts";
import { TriviaService } from "../trivia-service.ts";
import { TriviaMinuteSecondsPipe, TwoInitialsPipe } from "./display-pipes.ts";
import { LeaderboardRows } from "./leaderboard-rows.ts";

/** The standings, as far as the mode of the game shows them to who looks. */
@Component({
  selector: "results-view",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LeaderboardRows, MatButton, MatIcon, TriviaMinuteSecondsPipe, TwoInitialsPipe],
  templateUrl: "./results-view.html",
  styleUrl: "./results-view.css",
})
export class ResultsView {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaService);
  readonly run = inject(GameRun);

  get isHost() {
    return this.roomClient.ME_me?.isTriviaHost ?? false;
  }

  get seesRows() {
    return this.isHost || this.trivia.TS_triviaMode === "Public";
  }

  /** How my group did, at the end. */
  get placement() {
    if (this.isHost || !this.trivia.TS_viewLeaderboardValue) return undefined;
    return this.trivia.TS_leaderboardDataStatus.find(({ key }) => key === this.roomClient.GS_myGroupId)?.value;
  }

  /** After the game: the host any group's answers, players those of their own. */
  readonly opens = (groupId: string) =>
    this.trivia.TS_viewLeaderboardValue && (this.isHost || groupId === this.roomClient.GS_myGroupId);
}
