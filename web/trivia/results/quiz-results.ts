/*
 * Shows the questions of a game with the answers of the group that is selected in TriviaService.
 * The getters look up that group's standing and results by the same key at each check, so a new
 * selection needs no copying here. The other methods turn one result into what the template shows:
 * pictures, time and the mark of each option.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { TriviaQuestionResult } from "../../../protocol/room/trivia.ts";
import {
  type AnswerLetter,
  answerLetters,
  hasMedia,
  type MediaSlot,
  optionOf,
  pictureOf,
} from "../../../protocol/trivia-question.ts";
import { WhenSeen } from "../../core/when-seen.ts";
import { RoomClient } from "../../room/room-client.ts";
import { AnswerOption, type OptionMark } from "../game/answer-option.ts";
import { GameRun } from "../game/game-run.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { TriviaService } from "../trivia-service.ts";
import { TriviaMinuteSecondsPipe } from "./display-pipes.ts";

/** Every question of the game, as one group has answered it. */
@Component({
  selector: "quiz-results",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnswerOption, MatButton, MatIcon, QuestionPicture, TriviaMinuteSecondsPipe, WhenSeen],
  templateUrl: "./quiz-results.html",
  styleUrl: "./quiz-results.css",
})
export class QuizResults {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaService);
  readonly run = inject(GameRun);
  readonly letters = answerLetters;
  readonly optionOf = optionOf;
  readonly pictureOf = pictureOf;
  /** Indexes of questions that were in sight, as only their pictures are loaded. */
  readonly seen = new Set<number>();

  get group() {
    return this.trivia.TS_leaderboardDataStatus.find(({ key }) => key === this.trivia.TS_selectObjectKey)?.value;
  }

  get results() {
    // A key without results gives an empty list, so the template can loop over it without a check.
    return this.trivia.TS_correctAnswerGroupObject[this.trivia.TS_selectObjectKey] ?? [];
  }

  hasPicture(result: TriviaQuestionResult, slot: MediaSlot) {
    // Looks up the result's id in the set, so what is added there must be the same number.
    return this.seen.has(result.id) && hasMedia(result, slot);
  }

  timeText(milliseconds: number) {
    const time = new TriviaMinuteSecondsPipe().transform(milliseconds);
    // 65000 becomes "in 01 minute 05 seconds". Less than a second stays an empty string, without a
    // lone "in".
    return time && `in ${time}`;
  }

  markOf({ correctAnswer, selectedAnswer }: TriviaQuestionResult, letter: AnswerLetter): OptionMark {
    // The right letter comes first, so it is marked even if the group chose another. With A
    // correct and B chosen, A is "right", B is "wrong" and the rest get null.
    if (letter === correctAnswer) return "right";
    return letter === selectedAnswer ? "wrong" : null;
  }
}
