import { Service } from "@angular/core";
import type { CampusRow } from "../../../protocol/room/campus-trivia.ts";
import type { AnswerLetter } from "../../../protocol/trivia-question.ts";

/** What I chose for a question, after how many milliseconds, and when in the game I left it; 0 while I haven't. */
export interface CampusStep {
  letter: AnswerLetter;
  time: number;
  leftAfter: number;
}

class CampusFields {
  /** Null until it is known. */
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
}

/** What a game that everybody plays alone has besides `TriviaGame`. */
@Service()
export class CampusGame extends CampusFields {
  /** Whether the questions are on their way to the room. */
  TS_preparingCampusTriviaQuestion = false;
  /** The times of the questions that I gave the room for everybody to play alone, kept while I am away. */
  preparedTimes: number[] = [];

  clear() {
    Object.assign(this, new CampusFields());
  }
}
