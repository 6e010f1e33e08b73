/*
 * Holds one table of buttons, each with a test for when it shows and an action, and draws those
 * whose test passes. The tests look at the panel in view and at flags in shared services, and the
 * actions call those services, which may change the flags and thereby the buttons. While a step of
 * the run is busy, all buttons are disabled. The questions come from a single getter, so the list
 * that makes a start button appear is also the list that is played.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { RoomClient } from "../../room/room-client.ts";
import { CampusStart } from "../campus/campus-start.ts";
import { GameRun } from "../game/game-run.ts";
import { QuestionEditor } from "../questions/question-editor.ts";
import { RandomSets } from "../random/random-sets.ts";
import type { TriviaPanel } from "./panel-state.ts";
import { TriviaService } from "../trivia-service.ts";

/**
 * The caption doubles as the template's key for tracking, so each button needs its own.
 */
interface PanelButton {
  caption: string;
  /** "main" for what leads on, "danger" for what ends something. */
  look?: "main" | "danger";
  /**
   * Functions rather than values, so that the template gets the present answer at each check.
   */
  isShown: () => boolean;
  isDisabled?: () => boolean;
  press: () => unknown;
}

/** Buttons at the foot of the panel that lead from one stage of a game to the next. */
@Component({
  selector: "trivia-panel-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[attr.aria-busy]": "run.isBusy" },
  imports: [MatButton],
  template: `
    @for (button of buttons; track button.caption) {
      @if (button.isShown()) {
        <button
          [matButton]="button.look === 'main' ? 'filled' : 'text'"
          [class.isMain]="button.look === 'main'"
          [class.isDanger]="button.look === 'danger'"
          [disabled]="run.isBusy || button.isDisabled?.()"
          (click)="button.press()"
        >
          {{ button.caption }}
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      justify-content: end;
      gap: var(--vimo-space-2);
    }
    :host:empty {
      display: none;
    }
    .isDanger:enabled {
      color: var(--mat-sys-error);
    }
    .isMain {
      order: 1;
    }
  `,
})
export class TriviaPanelButtons {
  readonly run = inject(GameRun);
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaService);
  readonly #editor = inject(QuestionEditor);
  readonly #campus = inject(CampusStart);
  readonly #sets = inject(RandomSets);
  @Input({ required: true }) view: TriviaPanel = "triviamainpanel";

  /**
   * Main buttons are moved to the end of the row by style, so their place in this list doesn't
   * decide where they appear.
   */
  readonly buttons: readonly PanelButton[] = [
    {
      caption: "Delete all",
      look: "danger",
      isShown: () => this.#isInBank && this.#editor.selectedIndex === 1 && this.#hasQuestions,
      press: () => this.#editor.deleteAllQuestion(),
    },
    {
      caption: "Draw Questions",
      look: "main",
      isShown: () => this.view === "plalyvimoriapanel",
      press: () => this.#sets.playVimoria(),
    },
    {
      caption: "Cancel Trivia",
      look: "danger",
      isShown: () => this.view === "playvimoriamyquestionpanel",
      press: () => this.#sets.cancelTrivia(),
    },
    {
      caption: "Continue",
      look: "main",
      // Only between two questions while somebody writes them.
      isShown: () =>
        this.view === "playvimoriamyquestionpanel" ||
        (this.#isInBank && this.#hasQuestions && (this.#editor.selectedIndex === 1 || !this.#isWriting)),
      // Campus mode hands the questions straight to its own start. Otherwise the panel for
      // choosing a mode comes next, where a start button takes over.
      press: () =>
        this.#isCampus
          ? this.#campus.startTriviaMode(this.#questions)
          : (this.#trivia.TS_showpanel = "triviamodepanel"),
    },
    {
      caption: "Start Trivia",
      look: "main",
      // The campus panel waits until its question is no longer being prepared. The mode panel
      // needs questions of the user's own, as a drawn set has the next button instead.
      isShown: () =>
        this.view === "campustriviaquestionreadypannel"
          ? !this.#trivia.TS_preparingCampusTriviaQuestion
          : this.view === "triviamodepanel" && this.#hasQuestions && !this.#trivia.TS_PlayVimoriaPanel,
      press: () =>
        this.#isCampus
          ? this.#campus.startCampusTrivia()
          : this.run.startTrivia(this.#questions, this.#trivia.TS_triviaMode),
    },
    {
      caption: "Play Trivia Now",
      look: "main",
      // The counterpart of the mode panel's start button: with questions at hand, the flag for
      // drawn sets decides which of the two shows.
      isShown: () => this.view === "triviamodepanel" && this.#hasQuestions && this.#trivia.TS_PlayVimoriaPanel,
      press: () => this.run.startTrivia(this.#questions, this.#trivia.TS_triviaMode),
    },
    {
      caption: "View Leaderboard",
      isShown: () => this.#isPublicPlayer && this.view !== "leaderboard",
      // Visible but disabled until the index reaches 1 or the game is over. At 0 in a running game
      // it can't be pressed.
      isDisabled: () => this.#trivia.TS_startParticipantQuestionIndexStatus < 1 && !this.#isOver,
      press: () => this.run.showLeaderBoard(),
    },
    {
      caption: "View Correct Answer",
      // Shows on the leaderboard, where the button above hides, so the two take turns once the
      // game is over.
      isShown: () => this.#isPublicPlayer && this.#isOver && this.view === "leaderboard",
      press: () => this.run.showParticipantCorrectAnswer(this.#room.myTeamId ?? ""),
    },
    {
      caption: "Stop Playing",
      look: "danger",
      // For players, stopping is offered until the game is over and exiting from then on, so they
      // don't see both.
      isShown: () =>
        !this.#isTriviaHost && !this.#isCampus && this.#isRunning && !this.#isOver && this.view !== "countertimerpanel",
      press: () => this.run.participantStopPlaying(),
    },
    {
      caption: "Stop Trivia",
      look: "danger",
      isShown: () => this.#isTriviaHost && this.#isRunning && !this.#isOver && this.view !== "countertimerpanel",
      press: () => this.run.stopTrivia(),
    },
    {
      caption: "Exit Trivia",
      look: "danger",
      // A host may exit for as long as the game runs, even when it is over and the button for
      // finishing shows too. A player gets this once it is over.
      isShown: () => (this.#isTriviaHost ? this.#isRunning && this.view !== "countertimerpanel" : this.#isOver),
      press: () => (this.#isTriviaHost ? this.run.hostexitTrivia() : this.run.participantExitTrivia()),
    },
    {
      caption: "Finish Trivia",
      look: "main",
      isShown: () => this.#isTriviaHost && this.#isRunning && this.#isOver,
      press: () => this.run.hostFinishTrivia(),
    },
  ];

  get #isTriviaHost() {
    // Until the own peer is known, the user is treated as a player.
    return this.#room.ME_me?.isTriviaHost ?? false;
  }

  get #isRunning() {
    return this.#trivia.TS_isTriviaStatus;
  }

  get #isOver() {
    // Serves as the sign that the game is over: the stop buttons go, and finishing and the
    // player's exit appear.
    return this.#trivia.TS_viewLeaderboardValue;
  }

  /** Whether everybody plays alone. */
  get #isCampus() {
    return this.#room.TS_isCampusTriviaMode;
  }

  /**
   * In private and interview games players get no leaderboard buttons, as the results there are
   * for the host.
   */
  get #isPublicPlayer() {
    return (
      !this.#isTriviaHost &&
      !this.#isCampus &&
      this.view !== "countertimerpanel" &&
      this.#trivia.TS_triviaMode === "Public"
    );
  }

  get #isInBank() {
    return ["mainpanel", "questionpanel", "exportquestion"].includes(this.view);
  }

  get #isWriting() {
    // The export view counts as writing in any case, the question form once it has been changed.
    // This hides the button for continuing while a question is half written, unless the editor's
    // index is 1.
    return this.view === "exportquestion" || (this.view === "questionpanel" && this.#editor.QuestionForm.dirty);
  }

  get #hasQuestions() {
    return this.#questions.length > 0;
  }

  /** The questions to play. */
  get #questions() {
    const { TS_PlayVimoriaPanel, drawnSet } = this.#trivia;
    // A drawn set that isn't there yet gives an empty list, which keeps the start buttons of the
    // mode panel hidden.
    return (TS_PlayVimoriaPanel ? drawnSet?.randomQuestionsBank : this.#editor.questionsBank) ?? [];
  }
}
