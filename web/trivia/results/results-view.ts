import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Named } from "../../core/look/named.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { RoomClient } from "../../room/room-client.ts";
import { GameRun } from "../game/game-run.ts";
import { TriviaGame } from "../trivia-game.ts";
import { TriviaMinuteSecondsPipe, TwoInitialsPipe } from "./display-pipes.ts";
import { LeaderboardRows } from "./leaderboard-rows.ts";
import { ResultsExport } from "./results-export.ts";

/** The standings, as far as the game's mode shows them to this person. */
@Component({
  selector: "results-view",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LeaderboardRows, MatButton, MatIcon, MatIconButton, Named, TriviaMinuteSecondsPipe, TwoInitialsPipe],
  templateUrl: "./results-view.html",
  styleUrl: "./results-view.css",
})
export class ResultsView {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaGame);
  readonly run = inject(GameRun);
  readonly #export = inject(ResultsExport);
  isExporting = false;

  get isTriviaHost() {
    return this.roomClient.ME_me?.isTriviaHost ?? false;
  }

  get seesRows() {
    return this.isTriviaHost || this.trivia.TS_triviaMode === "Public";
  }

  /** How my group did in the end. */
  get placement() {
    if (this.isTriviaHost || !this.trivia.TS_viewLeaderboardValue) return undefined;
    return this.trivia.TS_leaderboardDataStatus.find(({ key }) => key === this.roomClient.myTeamId)?.value;
  }

  /** Saves the results: all groups' for the host, their own for players. */
  async download() {
    this.isExporting = true;
    try {
      if (this.trivia.TS_isTriviaStatus && !(await this.roomClient.getCorrectAnswerData()))
        throw new RoomError("The answers could not be loaded. Try again");
      const { TS_leaderboardDataStatus: entries, TS_correctAnswerGroupObject: results } = this.trivia;
      const { ME_event, myTeamId } = this.roomClient;
      const game = [ME_event?.eventName ?? "", entries, results] as const;
      await (this.isTriviaHost
        ? this.#export.exportFullQuizResults(...game)
        : this.#export.exportQuizResults(...game, myTeamId ?? ""));
    } finally {
      this.isExporting = false;
    }
  }

  /** Whether a group's results can be opened after the game: any for the host, their own for players. */
  readonly opens = (groupId: string) =>
    this.trivia.TS_viewLeaderboardValue && (this.isTriviaHost || groupId === this.roomClient.myTeamId);
}
