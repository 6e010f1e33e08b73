import { inject, Service } from "@angular/core";
import type { MatDialogRef } from "@angular/material/dialog";
import type { CampusRow } from "../../protocol/room/campus-trivia.ts";
import type { LeaderboardRow, TriviaAnswer, TriviaQuestionResult } from "../../protocol/room/trivia.ts";
import type { TriviaMode } from "../../protocol/trivia-phase.ts";
import type { AnswerLetter, ShownQuestion, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { RoomSession } from "../room/client/session.ts";
import type { Slots } from "./questions/slot-media.ts";

/** The views of the trivia panel. */
export type TriviaPanel =
  | "triviamainpanel" // what to create
  | "mainpanel" // the question bank's welcome
  | "questionpanel" // the question editor
  | "exportquestion" // questions from a spreadsheet
  | "plalyvimoriapanel" // what to draw from the platform's questions
  | "playvimoriamyquestionpanel" // what was drawn
  | "triviamodepanel" // who sees the results
  | "campustriviaquestionreadypannel" // the questions are with the room
  | "countertimerpanel" // get ready
  | "starttriviapanel" // the question
  | "leaderboard"
  | "showParticipantViewCorrectAnswerPanel"; // a group's quiz results

/** What I chose for a question, after how many milliseconds, and how late in the game I left it: 0 while I haven't. */
export interface CampusStep {
  letter: AnswerLetter;
  time: number;
  leftAfter: number;
}

/** What the start of a game has changed around its host. */
export interface TakenByGame {
  /** The group of others that they left for it; null if they stood alone. */
  groupId: string | null;
  /** There was one group for all. */
  hadNoGroups: boolean;
}

/** What a host has typed of a question and not saved yet. */
export interface QuestionDraft {
  /** The stored question that is being changed, unless it is a new one. */
  updated: TriviaQuestion | null;
  written: object;
  /** Chosen pictures and video. */
  media?: Slots;
}

/** What a host has chosen for a random game. Of the first two there is always one. */
export interface RandomChips {
  selectedNoOfQuestionAboutChips: number[];
  selectedDurationOfQuestionAboutChips: string[];
  selectedCategoryOfQuestionAboutChips: string[];
  selectedSubCategoryOfQuestionAboutChips: string[];
}

/** Questions that the platform has drawn, in the order in which they are played. */
export interface DrawnSet {
  randomQuestionsBank: TriviaQuestion[];
  chips: RandomChips;
  /** The ids of the chosen categories, and the places of the sub-categories. */
  categoryId: number[];
  subCategoryID: number[];
}

/** What the room has told of the game. */
class TriviaFields {
  TS_triviaMode: TriviaMode = "Public";
  /** By the room's clock. It tells one game from another. */
  startedAt = 0;
  /** When the options of the current question appear and its time begins. */
  answersFrom: number | null = null;
  /** As long as the game; only the current question is known. */
  TS_startQuestionText: (ShownQuestion | null)[] = [];
  TS_startParticipantQuestionIndexStatus = 0;
  /** The same questions with their answers, for the host alone. */
  starttriviaquestionbank: TriviaQuestion[] = [];

  /** The video of the question plays for everybody. */
  TS_streamParticipantStatus = false;

  /** What my group has chosen. */
  TS_QuestionAnswerStatus: TriviaAnswer | null = null;
  TS_participantCorrectAnswer: AnswerLetter | "" = "";
  /** What each group chose, by its id. */
  TS_triviaQuestionAnswer: Record<string, string | undefined> | null = null;
  /** The groups flash by their answers. */
  TS_groupBorderDisplayStatus = false;
  /** For the host: the ids of the groups that play, and of those that have answered. */
  TS_totalTriviaPlayersCountObject: string[] = [];
  TS_triviaPlayersAnswerCountObject: string[] = [];

  /** My group in the game that is over: who walks on keeps its results. */
  teamId: string | null = null;
  /** The last question is done and the final standings are open. */
  TS_viewLeaderboardValue = false;
  TS_leaderboardDataStatus: LeaderboardRow[] = [];
  TS_leftPlayersDataStatus: { key: string; value: { stopplayingplayersnames: string[] } }[] = [];
  TS_correctAnswerGroupObject: Partial<Record<string, TriviaQuestionResult[]>> = {};

  /** Of a game that everybody plays alone. Null until its total time is known. */
  TS_campusTriviaTotalTime: number | null = null;
  campusQuestionsCount = 0;
  /** My steps, by question, and when the one in front of me appeared. */
  campusSteps: CampusStep[] = [];
  campusQuestionSince = 0;
  /** Where I am as far as the room knows: while the connection is lost, my page goes ahead. */
  campusTold = { index: 0, answerValue: "", hasLeftTab: false };
  TS_campusTriviaLeaderboard: CampusRow[] = [];
  /** For those who run the event: who still plays, of so many. */
  _remainsToCompleteCampusTrivia: string[] = [];
  campusPlayersCount = 0;
  /** How often I may still leave the tab, and that I did too often. */
  tabSwitchAttempt = 4;
  isTriviaTabSwitchDo = false;

  /** The host has ended the game in the one way or the other, not stopped it. */
  TS_isBackToMainMenuStatus = false;
  TS_isExitTriviaStatus = false;
}

/** What this page knows of the trivia game that runs in the room, and what of it is looked at. */
@Service()
export class TriviaService extends TriviaFields {
  readonly #session = inject(RoomSession);
  /** The questions are on their way to the room. */
  TS_preparingCampusTriviaQuestion = false;
  /** The times of the questions that I gave the room for everybody to play alone. It keeps them, also while I am away. */
  preparedTimes: number[] = [];
  /** Not yet given back to its host. */
  takenByGame: TakenByGame | null = null;
  /** The host is about to play drawn questions, not the own ones. */
  TS_PlayVimoriaPanel = false;
  drawnSet: DrawnSet | null = null;
  /** The host's panel is wanted. */
  TS_triviaHostPanel = true;
  /** The panel is unfolded. On a phone it would cover the groups. */
  TS_triviapanelstate = matchMedia("(min-width: 820px)").matches;
  /** The one view of the panel that was opened last. */
  TS_showpanel: TriviaPanel = "triviamainpanel";
  /** The group whose quiz results are looked at. */
  TS_selectObjectKey = "";
  /** " in 3 second", until everyone hears everyone. */
  TS_everyoneheareveryoneTimeFlagStatus = "";
  /** Questions that are not saved: the last is being written, the others were left for it. A reload loses none. */
  questionDrafts: QuestionDraft[] = [];
  dialogRefStopTrivia: MatDialogRef<unknown> | null = null;
  /** The picture of a question, enlarged. */
  dialogRefFullScreenMedia: MatDialogRef<unknown> | null = null;
  #listenAllTimer: ReturnType<typeof setInterval> | undefined;

  /** All that this page knows is of the game that began then: nothing is left of another one. */
  follow(startedAt: number) {
    if (startedAt === this.startedAt) return;
    this.TS_clearTriviaDetails();
    this.startedAt = startedAt;
    this.dialogRefStopTrivia?.close();
  }

  get TS_isTriviaStatus() {
    return this.#session.isTriviaRunning;
  }
  set TS_isTriviaStatus(isRunning) {
    this.#session.isTriviaRunning = isRunning;
  }

  /** Nothing of a game is left. */
  TS_clearTriviaDetails() {
    this.TS_isTriviaStatus = false;
    Object.assign(this, new TriviaFields());
    this.TS_showpanel = "triviamainpanel";
    this.#stopListenAllTimer();
  }

  get question() {
    return this.TS_startQuestionText[this.TS_startParticipantQuestionIndexStatus] ?? null;
  }

  get isLastQuestion() {
    return this.TS_startParticipantQuestionIndexStatus === this.TS_startQuestionText.length - 1;
  }

  /** The groups have three seconds to finish their sentences. */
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
