import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { isQuestionDone, phaseOf, type TriviaMode } from "../../../protocol/trivia-phase.ts";
import type { AnswerLetter, TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { RoomClient } from "../../room/room-client.ts";
import { countdownOf } from "../countdown.ts";
import { TriviaDialogComponent, type TriviaDialogData } from "../dialogs/trivia-dialog.ts";
import type { triviaQuestions } from "../dialogs/trivia-texts.ts";
import { ResultsExport } from "../results/results-export.ts";
import { TriviaClock } from "../trivia-clock.ts";
import type { TriviaPanel } from "../panel/panel-state.ts";
import { TriviaService } from "../trivia-service.ts";
import { HostSteps } from "./host-steps.ts";

/** Milliseconds from the last answer to the final standings. */
const standingsPause = 5000;

/** What host and players of a hosted game do. The room knows where the game stands, so nothing of that is kept here. */
@Service()
export class GameRun {
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaService);
  readonly #clock = inject(TriviaClock);
  readonly #dialog = inject(MatDialog);
  readonly #steps = inject(HostSteps);
  readonly #results = inject(ResultsExport);
  /** The question for which everyone was made to hear everyone, and since when the last one is done. */
  #openedFor = -1;
  #doneSince = 0;

  constructor() {
    this.#clock.ticked.subscribe(() => this.#lead());
  }

  get phase() {
    const { startedAt, answersFrom, question, TS_participantCorrectAnswer, TS_viewLeaderboardValue } = this.#trivia;
    const answerTime = question?.time ?? 0;
    const times = { startedAt, answersFrom, answerTime, isTold: !!TS_participantCorrectAnswer };
    return phaseOf({ ...times, isOver: TS_viewLeaderboardValue }, this.#clock.now);
  }

  get isQuestionDone() {
    return isQuestionDone(this.phase, this.#trivia.TS_triviaMode);
  }

  /** Whether the options are shown. Options and time begin at the same moment on all pages. */
  get hasOptions() {
    const { answersFrom } = this.#trivia;
    return answersFrom !== null && this.#clock.now >= answersFrom;
  }

  get countdown() {
    const { answersFrom, question } = this.#trivia;
    return answersFrom === null || !question ? null : countdownOf(answersFrom, question.time, this.#clock.now);
  }

  /** The current question as the host sees it. */
  get hostQuestion() {
    return this.#trivia.starttriviaquestionbank[this.#trivia.TS_startParticipantQuestionIndexStatus];
  }

  startTrivia(questions: TriviaQuestion[], mode: TriviaMode) {
    const room = this.#room;
    return this.#steps.begin(async () => {
      void room.startBroadcast();
      const started = room.startTrivia(true, true);
      try {
        await Promise.all([
          started,
          room.startQuestion(questions),
          room.setTriviaMode(mode),
          room.startParticipantQuestionIndex(0),
        ]);
        this.#trivia.starttriviaquestionbank = questions;
      } catch (error) {
        // A game that couldn't begin as a whole ends.
        void room.stopBroadcast();
        await started.then(
          () => room.startTrivia(false, false),
          () => undefined,
        );
        throw error;
      }
    });
  }

  revealOptions() {
    return this.#steps.take(() => Promise.all([this.#room.startParticipantTime(true), this.#room.revealOptions(true)]));
  }

  async revealCorrectAnswer() {
    const letter = this.hostQuestion?.correctOption;
    await this.#steps.take(() => letter && this.#room.setParticipantCorrectAnswer(letter, true));
    this.#lead();
  }

  nextQuestion() {
    const index = this.#trivia.TS_startParticipantQuestionIndexStatus;
    void this.#room.disableListenAll();
    return this.#steps.take(() =>
      Promise.all([
        this.#room.setQuestionAnswerLeaderboard(index),
        this.#room.startParticipantQuestionIndex(index + 1),
      ]),
    );
  }

  get isBusy() {
    return this.#steps.isBusy;
  }

  /** Does what follows a question, even if the host was away when it was done. */
  #lead() {
    const { TS_isTriviaStatus, TS_startParticipantQuestionIndexStatus: index, isLastQuestion } = this.#trivia;
    if (!this.#room.ME_me?.isTriviaHost || !TS_isTriviaStatus || !this.isQuestionDone || this.phase === "over") {
      this.#openedFor = -1;
      return;
    }
    if (this.#openedFor !== index) {
      this.#openedFor = index;
      this.#doneSince = this.#clock.now;
      if (!this.#room.Event_isListenAll) void this.#room.enableListenAll();
    }
    if (!isLastQuestion || this.#clock.now - this.#doneSince < standingsPause) return;
    this.#doneSince = this.#clock.now; // if it fails, it is tried again
    this.#room.getParticipantLeaderboardShowStatus(true).catch(this.#room.handleError);
  }

  async stopTrivia() {
    if (await this.#confirms("Stop Trivia")) await this.#end(false, false, "mainpanel");
  }

  async hostFinishTrivia() {
    if (await this.#confirms("Finish Trivia")) await this.#end(true, false, "mainpanel");
  }

  async hostexitTrivia() {
    if (!(await this.#confirms("Host Exit Trivia"))) return;
    if (await this.#end(false, true, "triviamainpanel")) this.#trivia.TS_triviaHostPanel = false;
  }

  /** Ends the game. How it ends is told first, as only a stopped game leaves its players without results. */
  async #end(isFinished: boolean, isExit: boolean, panel: TriviaPanel) {
    const room = this.#room;
    const isTest = room.TS_isCampusTriviaMode;
    const isDrawn = this.#trivia.starttriviaquestionbank[0]?.triviaType === "random";
    const isEnded = await this.#steps.take(() =>
      Promise.all([room.HostBackToMainMenu(isFinished), room.HostExitTrivia(isExit), room.startTrivia(false, false)]),
    );
    if (!isEnded) return false;
    // The room keeps them until the next test, so nobody has to wait for the file.
    if (isTest)
      void this.#results.exportCampusTriviaResult(room.ME_event?.eventName ?? "", () =>
        room.fetchCampusTriviaResults(),
      );
    this.#trivia.TS_clearTriviaDetails();
    this.#trivia.TS_showpanel = isDrawn ? "triviamainpanel" : panel; // drawn questions end with their game
    await this.#steps.take(() => room.stopBroadcast());
    if (room.areGroupsInUse) room.tellOfGroupAudio();
    return true;
  }

  setSelectedAnswerValue(option: AnswerLetter) {
    const { ME_me: me, GS_myGroupId } = this.#room;
    const { countdown } = this;
    const { question, TS_startParticipantQuestionIndexStatus: index } = this.#trivia;
    if (!me || !GS_myGroupId || !question || !countdown || countdown.seconds < 0) return;
    const { id, displayName } = me;
    const answer = [id, displayName, GS_myGroupId, option, index, countdown.label, question.time] as const;
    this.#room.setQuestionAnswerProducersByPeerIdGroupId(...answer).catch(this.#steps.tellReason);
  }

  async participantStopPlaying() {
    if (await this.#confirms("Stop Playing Trivia")) await this.#leave();
  }

  async participantExitTrivia() {
    if (await this.#confirms("Participant Exit Trivia")) await this.#leave();
  }

  showLeaderBoard() {
    this.#trivia.TS_showpanel = "leaderboard";
    void this.#room.getLeaderboardData();
  }

  showParticipantCorrectAnswer(groupId: string) {
    this.#trivia.TS_selectObjectKey = groupId;
    this.#trivia.TS_showpanel = "showParticipantViewCorrectAnswerPanel";
  }

  backToQuestion() {
    this.#trivia.TS_showpanel = "starttriviapanel";
  }

  async #leave() {
    const isGone = await this.#steps.take(() => this.#room.getParticipantTriviaStatus(this.#room.ME_me?.id ?? ""));
    if (isGone && !this.#trivia.TS_isTriviaStatus) this.#trivia.TS_clearTriviaDetails();
  }

  #confirms(status: keyof typeof triviaQuestions) {
    return saysYes<TriviaDialogData>(this.#dialog, TriviaDialogComponent, {
      status,
      isTest: this.#room.TS_isCampusTriviaMode,
    });
  }
}
