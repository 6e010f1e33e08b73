import { inject, Service } from "@angular/core";
import type { MatDialogRef } from "@angular/material/dialog";
import type { LeaderboardRow, TriviaAnswer, TriviaQuestionResult } from "../../protocol/room/trivia.ts";
import type { TriviaMode } from "../../protocol/trivia-phase.ts";
import type { AnswerLetter, ShownQuestion, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { RoomSession } from "../room/client/session.ts";

/** What the room has told of the game. */
class GameFields {
  TS_triviaMode: TriviaMode = "Public";
  /** When it began, by the room's clock. It tells one game from another. */
  startedAt = 0;
  /** When the options of the current question appear and its time begins. */
  answersFrom: number | null = null;
  /** One entry for each question, with only the current one filled in. */
  TS_startQuestionText: (ShownQuestion | null)[] = [];
  TS_startParticipantQuestionIndexStatus = 0;
  /** The same questions with their answers, only for the host. */
  starttriviaquestionbank: TriviaQuestion[] = [];

  /** Whether the question's video plays for everybody. */
  TS_streamParticipantStatus = false;

  /** My group's answer. */
  TS_QuestionAnswerStatus: TriviaAnswer | null = null;
  TS_participantCorrectAnswer: AnswerLetter | "" = "";
  /** What each group chose, by its id. */
  TS_triviaQuestionAnswer: Record<string, string | undefined> | null = null;
  /** Whether the groups' borders show their answers. */
  TS_groupBorderDisplayStatus = false;
  /** For the host: ids of the groups that play, and of those that have answered. */
  TS_totalTriviaPlayersCountObject: string[] = [];
  TS_triviaPlayersAnswerCountObject: string[] = [];

  /** My group in the last game, as I keep its results when I change groups. */
  teamId: string | null = null;
  /** Whether the game is done, and the final standings are open. */
  TS_viewLeaderboardValue = false;
  TS_leaderboardDataStatus: LeaderboardRow[] = [];
  TS_leftPlayersDataStatus: { key: string; value: { stopplayingplayersnames: string[] } }[] = [];
  TS_correctAnswerGroupObject: Partial<Record<string, TriviaQuestionResult[]>> = {};

  /** Whether the host has finished the game, and not stopped it. */
  TS_isBackToMainMenuStatus = false;
  TS_isExitTriviaStatus = false;
}

/** The trivia game that runs in the room. */
@Service()
export class TriviaGame extends GameFields {
  readonly #session = inject(RoomSession);
  /** " in 3 second", until everyone hears everyone. */
  TS_everyoneheareveryoneTimeFlagStatus = "";
  /** The dialog that tells players that their host has stopped the game. */
  dialogRefStopTrivia: MatDialogRef<unknown> | null = null;
  #listenAllTimer: ReturnType<typeof setInterval> | undefined;

  get TS_isTriviaStatus() {
    return this.#session.isTriviaRunning;
  }
  set TS_isTriviaStatus(isRunning) {
    this.#session.isTriviaRunning = isRunning;
  }

  get question() {
    return this.TS_startQuestionText[this.TS_startParticipantQuestionIndexStatus] ?? null;
  }

  get isLastQuestion() {
    return this.TS_startParticipantQuestionIndexStatus === this.TS_startQuestionText.length - 1;
  }

  clear() {
    this.TS_isTriviaStatus = false;
    Object.assign(this, new GameFields());
    this.#stopListenAllTimer();
  }

  /** Counts down three seconds, in which groups can finish their sentences. */
  starttimerListenAll() {
    this.#stopListenAllTimer();
    let seconds = 3;
    const tell = () => (this.TS_everyoneheareveryoneTimeFlagStatus = ` in ${String(seconds)} second`);
    tell();
    this.#listenAllTimer = setInterval(() => {
      seconds--;
      if (seconds) tell();
      else this.#stopListenAllTimer();
    }, 1000);
  }

  #stopListenAllTimer() {
    clearInterval(this.#listenAllTimer);
    this.TS_everyoneheareveryoneTimeFlagStatus = "";
  }
}
