/*
 * Turns the state of the room and the game into the one view that the panel shows, and moves
 * between the views in which a game is prepared. The opened view is kept in TriviaService, where
 * the methods here write it. The view getter derives what is really shown from that, the game and
 * the phase of the run, so a write may have no visible effect while a game runs. Heading, back
 * navigation and the host's part of a question follow the derived view. The questions are held by
 * the shared QuestionEditor, which is asked for them at the start.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { isDesktopView } from "../../core/device.ts";
import { openConfirm } from "../../core/dialogs/asks.ts";
import type { ConfirmData } from "../../core/dialogs/confirm.ts";
import { HoldsFocus } from "../../core/look/holds-focus.ts";
import { RoomClient } from "../../room/room-client.ts";
import { Named } from "../../core/look/named.ts";
import { CampusLeaderboard } from "../campus/campus-leaderboard.ts";
import { CampusQuestion } from "../campus/campus-question.ts";
import { CampusReady } from "../campus/campus-ready.ts";
import { TabWatch } from "../campus/tab-watch.ts";
import { GameRun } from "../game/game-run.ts";
import { GetReady } from "../game/get-ready.ts";
import { HostQuestion } from "../game/host-question.ts";
import { ModeChoice } from "../game/mode-choice.ts";
import { PlayerQuestion } from "../game/player-question.ts";
import { TriviaHostPeer } from "../game/trivia-host-peer.ts";
import { ClipShare } from "../media/clip-share.ts";
import { QuestionBank } from "../questions/question-bank.ts";
import { QuestionEditor } from "../questions/question-editor.ts";
import { RandomForm } from "../random/random-form.ts";
import { RandomQuestions } from "../random/random-questions.ts";
import { RandomSets } from "../random/random-sets.ts";
import { QuizResults } from "../results/quiz-results.ts";
import { ResultsView } from "../results/results-view.ts";
import type { TriviaPanel } from "./panel-state.ts";
import { TriviaService } from "../trivia-service.ts";
import { TriviaPanelButtons } from "./buttons-row.ts";
import { panelViewOf } from "./panel-view.ts";

/** Titles above the button that leads back to the choice of what to create. */
const headings: Partial<Record<TriviaPanel, string>> = {
  mainpanel: "Your own trivia",
  questionpanel: "Your own trivia",
  exportquestion: "Your own trivia",
  plalyvimoriapanel: "Random trivia",
  playvimoriamyquestionpanel: "Random trivia",
};

/** The panel in which the host prepares and leads a game, and others play it. */
@Component({
  selector: "trivia-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CampusLeaderboard,
    CampusQuestion,
    CampusReady,
    GetReady,
    HostQuestion,
    MatIcon,
    MatIconButton,
    Named,
    ModeChoice,
    PlayerQuestion,
    QuestionBank,
    QuizResults,
    RandomForm,
    RandomQuestions,
    ResultsView,
    TriviaHostPeer,
    TriviaPanelButtons,
  ],
  templateUrl: "./trivia-panel.html",
  styleUrl: "./trivia-panel.css",
  hostDirectives: [HoldsFocus],
  host: { tabindex: "-1", role: "region", "aria-label": "Trivia", "[class.isFolded]": "!trivia.TS_triviapanelstate" },
})
export class TriviaPanelComponent implements OnInit {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaService);
  readonly run = inject(GameRun);
  readonly sets = inject(RandomSets);
  /** A video must play on for everyone, so it is only hidden. */
  readonly clip = inject(ClipShare);
  readonly #editor = inject(QuestionEditor);

  constructor() {
    // Injected for its creation alone: nothing here keeps or calls the instance.
    inject(TabWatch);
  }

  ngOnInit() {
    // Not awaited, so the panel appears before the questions are there.
    void this.#editor.getAllQuestion();
  }

  /** The number of questions that the event has. */
  get questionCount() {
    // Also 0 while the editor has no bank yet, so 0 doesn't prove that the event has no questions.
    return this.#editor.questionsBank?.length ?? 0;
  }

  get isTriviaHost() {
    return this.roomClient.ME_me?.isTriviaHost ?? false;
  }

  get hostName() {
    // The host's name comes from their own entry, for others from the host's peer. It is undefined
    // while that entry is missing.
    return this.isTriviaHost ? this.roomClient.ME_me?.displayName : this.roomClient.PS_triviaHostPeer?.displayName;
  }

  get view() {
    const game = { isRunning: this.trivia.TS_isTriviaStatus, hasEnded: this.trivia.TS_viewLeaderboardValue };
    // Hosts watch a game that everybody plays alone.
    const isWatched = game.isRunning && this.roomClient.TS_isCampusTriviaMode && !this.roomClient.isCampusPlayer;
    // A watching host gets the leaderboard in place of the opened view, without a change to
    // TS_showpanel. The countdown still comes first, because panelViewOf checks the getReady phase
    // before it looks at the opened view.
    return panelViewOf(isWatched ? "leaderboard" : this.trivia.TS_showpanel, game, this.run.phase);
  }

  get leadsQuestion() {
    // The view is starttriviapanel only while a game runs, so this needs no check of its own for
    // that.
    return this.view === "starttriviapanel" && this.isTriviaHost && !this.roomClient.TS_isCampusTriviaMode;
  }

  get heading() {
    // Undefined for views without an entry, such as the mode choice, the countdown and the
    // leaderboard.
    return headings[this.view];
  }

  triviaPanelManage() {
    this.trivia.TS_triviapanelstate = !this.trivia.TS_triviapanelstate;
  }

  async createManualTrivia() {
    // Refuses before any state is written, so the panel stays on the view it had.
    if (!isDesktopView) {
      const data: ConfirmData = {
        headerMessage: "Open this event on your computer",
        descriptionMessage: "You cannot create trivia from mobile device.",
        okayOptionMessage: "Okay",
      };
      openConfirm(this.roomClient.dialog, data);
      return;
    }
    // Remembered for backtoTriviaModeMainMenu, which reads this flag to find the way back from the
    // mode choice.
    this.trivia.TS_PlayVimoriaPanel = false;
    this.trivia.TS_showpanel = "mainpanel";
    // The view has already changed by now, so the host sees it while the questions are still being
    // fetched.
    await this.#editor.getAllQuestion();
  }

  /** Goes back from the mode to the questions, and from these to the choice of what to create. */
  backPanelfromTrivia() {
    // Compares the view that is shown, not the one last opened. Leaving drawn questions is left to
    // RandomSets; other views lead straight to triviamainpanel.
    if (this.view === "playvimoriamyquestionpanel") void this.sets.backPanelfromVimoriaMyQuestion();
    else this.trivia.TS_showpanel = "triviamainpanel";
  }

  backtoTriviaModeMainMenu() {
    // With drawn questions the way back is playvimoriamyquestionpanel, with the host's own it is
    // mainpanel.
    this.trivia.TS_showpanel = this.trivia.TS_PlayVimoriaPanel ? "playvimoriamyquestionpanel" : "mainpanel";
    this.#editor.selectedIndex = 0;
  }
}
