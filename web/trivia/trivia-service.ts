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

/** What I chose for a question, after how many milliseconds, and when in the game I left it; 0 while I haven't. */
export interface CampusStep {
  letter: AnswerLetter;
  time: number;
  leftAfter: number;
}

/** What a game has changed for its host. */
export interface TakenByGame {
  /** The group that they left for it; null if they were alone. */
  groupId: string | null;
  /** Whether everybody was in one group. */
  hadNoGroups: boolean;
}

/** An unsaved question, as its host has typed it. */
export interface QuestionDraft {
  /** The stored question that is being changed, or null for a new one. */
  updated: TriviaQuestion | null;
  written: object;
  /** Chosen pictures and video. */
  media?: Slots;
}

/** The choice for a random game. The first two always have a value. */
export interface RandomChips {
  selectedNoOfQuestionAboutChips: number[];
  selectedDurationOfQuestionAboutChips: string[];
  selectedCategoryOfQuestionAboutChips: string[];
  selectedSubCategoryOfQuestionAboutChips: string[];
}

/** Drawn questions, in the order of the game. */
export interface DrawnSet {
  randomQuestionsBank: TriviaQuestion[];
  chips: RandomChips;
  /** Ids of the chosen categories, and numbers of the sub-categories. */
  categoryId: number[];
  subCategoryID: number[];
}

/** What the room has told of the game. */
class TriviaFields {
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

  /** The total time of a game that everybody plays alone; null until it is known. */
  TS_campusTriviaTotalTime: number | null = null;
  campusQuestionsCount = 0;
  /** My steps by question, and when the current question appeared. */
  campusSteps: CampusStep[] = [];
  campusQuestionSince = 0;
  /** How far I am as the room knows it. While the connection is lost, my page is ahead. */
  campusTold = { index: 0, answerValue: "", hasLeftTab: false };
  TS_campusTriviaLeaderboard: CampusRow[] = [];
  /** For hosts: who still plays, and how many play in all. */
  _remainsToCompleteCampusTrivia: string[] = [];
  campusPlayersCount = 0;
  /** How often I may still leave the tab, and whether I did too often. */
  tabSwitchAttempt = 4;
  isTriviaTabSwitchDo = false;

  /** Whether the host has finished the game, and not stopped it. */
  TS_isBackToMainMenuStatus = false;
  TS_isExitTriviaStatus = false;
}

/** What this page knows of the room's trivia game, and which part of it is open. */
@Service()
export class TriviaService extends TriviaFields {
  readonly #session = inject(RoomSession);
  /** Whether the questions are on their way to the room. */
  TS_preparingCampusTriviaQuestion = false;
  /** The times of the questions that I gave the room for everybody to play alone, kept while I am away. */
  preparedTimes: number[] = [];
  /** What a game has changed for its host, until that is undone. */
  takenByGame: TakenByGame | null = null;
  /** Whether the host is about to play drawn questions, and not their own. */
  TS_PlayVimoriaPanel = false;
  drawnSet: DrawnSet | null = null;
  /** Whether the host wants to see the panel. */
  TS_triviaHostPanel = true;
  /** Whether the panel is open. On a phone it would cover the groups. */
  TS_triviapanelstate = matchMedia("(min-width: 820px)").matches;
  /** The view that was last opened in the panel. */
  TS_showpanel: TriviaPanel = "triviamainpanel";
  /** The group whose results are open. */
  TS_selectObjectKey = "";
  /** " in 3 second", until everyone hears everyone. */
  TS_everyoneheareveryoneTimeFlagStatus = "";
  /** Unsaved questions. The last one is being written; the others were left for it. They are kept over a reload. */
  questionDrafts: QuestionDraft[] = [];
  dialogRefStopTrivia: MatDialogRef<unknown> | null = null;
  /** The large picture of a question. */
  dialogRefFullScreenMedia: MatDialogRef<unknown> | null = null;
  #listenAllTimer: ReturnType<typeof setInterval> | undefined;

  /** Forgets everything about another game than the one that began at this time. */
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

  /** Forgets the game. */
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
