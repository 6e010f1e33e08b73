/*
 * Turns the players of a game that everybody plays alone into rows for the common leaderboard
 * table, and gives its template the time left and the export. The pipe is pure, so it makes new
 * rows when it gets another list or another number of questions, not when a list is changed in
 * place. The countdown is worked out anew at each check from the shared game state and clock.
 */
import { ChangeDetectionStrategy, Component, inject, Pipe, type PipeTransform } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { getReadyTime } from "../../../protocol/trivia-phase.ts";
import type { CampusRow } from "../../../protocol/room/campus-trivia.ts";
import type { LeaderboardRow } from "../../../protocol/room/trivia.ts";
import { Named } from "../../core/look/named.ts";
import { RoomClient } from "../../room/room-client.ts";
import { countdownOf } from "../countdown.ts";
import { TimeStrip } from "../game/time-strip.ts";
import { LeaderboardRows } from "../results/leaderboard-rows.ts";
import { ResultsExport } from "../results/results-export.ts";
import { TriviaClock } from "../trivia-clock.ts";
import { TriviaService } from "../trivia-service.ts";

/** Rows for the table, made only when there are news, as each new list is measured. */
@Pipe({ name: "campusRows" })
export class CampusRowsPipe implements PipeTransform {
  /**
   * The place is the position in the list, so `players` has to come in order of rank. Each player
   * fills a group of one.
   */
  transform(players: readonly CampusRow[], totalQuestion: number): LeaderboardRow[] {
    // An absent score becomes 1, while a score of 0 stays 0. Times go from milliseconds to
    // seconds: 95,500 becomes 95.5.
    return players.map(({ peerId, peerName, totalScore, totalTime }, index) => ({
      key: peerId,
      value: {
        index: index + 1,
        groupName: peerName,
        names: [peerName],
        correctAnswer: totalScore ?? 1, // they have some, but the number isn't told
        questionInCorrectAnswer: 0,
        attemptedQuestion: 0,
        totalQuestion,
        answergiventime: totalTime / 1000,
      },
    }));
  }
}

/** The standings of a game that everybody plays alone, for hosts and for players who are done. */
@Component({
  selector: "campus-leaderboard",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CampusRowsPipe, LeaderboardRows, MatIcon, MatIconButton, Named, TimeStrip],
  templateUrl: "./campus-leaderboard.html",
  styleUrl: "./campus-leaderboard.css",
})
export class CampusLeaderboard {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaService);
  readonly #clock = inject(TriviaClock);
  readonly #export = inject(ResultsExport);
  isExporting = false;

  get isTriviaHost() {
    return this.roomClient.ME_me?.isTriviaHost ?? false;
  }

  /**
   * Null while the total time is unknown or no trivia runs. The time counts from the end of the
   * get-ready phase, not from `startedAt` itself.
   */
  get countdown() {
    const { startedAt, TS_campusTriviaTotalTime: total, TS_isTriviaStatus } = this.trivia;
    return total && TS_isTriviaStatus ? countdownOf(startedAt + getReadyTime, total, this.#clock.now) : null;
  }

  /**
   * Hands over a function rather than the results, so the export decides when they are fetched.
   * `isExporting` ends on failure too, and the error goes on to the caller.
   */
  async downloadCampusTriviaResults() {
    this.isExporting = true;
    try {
      await this.#export.exportCampusTriviaResult(this.roomClient.ME_event?.eventName ?? "", () =>
        this.roomClient.fetchCampusTriviaResults(),
      );
    } finally {
      this.isExporting = false;
    }
  }
}
