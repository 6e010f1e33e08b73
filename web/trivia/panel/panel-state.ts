import { Service } from "@angular/core";
import type { MatDialogRef } from "@angular/material/dialog";
import type { TriviaQuestion } from "../../../protocol/trivia-question.ts";
import type { Slots } from "../questions/slot-media.ts";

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

/** The open view of the trivia panel, and what a host prepares there. */
@Service()
export class TriviaPanelState {
  /** Whether the host wants to see the panel. */
  TS_triviaHostPanel = true;
  /** Whether the panel is open. On a phone it would cover the groups. */
  TS_triviapanelstate = matchMedia("(min-width: 820px)").matches;
  /** The view that was last opened in the panel. */
  TS_showpanel: TriviaPanel = "triviamainpanel";
  /** The group whose results are open. */
  TS_selectObjectKey = "";
  /** The large picture of a question. */
  dialogRefFullScreenMedia: MatDialogRef<unknown> | null = null;

  /** Whether the host is about to play drawn questions, and not their own. */
  TS_PlayVimoriaPanel = false;
  drawnSet: DrawnSet | null = null;
  /** Unsaved questions. The last one is being written; the others were left for it. They are kept over a reload. */
  questionDrafts: QuestionDraft[] = [];
}
