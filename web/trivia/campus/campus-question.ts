/*
 * Gives the template the current question's helpers, my chosen letter and the time left for the
 * whole game. The state lives in `TriviaService`, and going on to the next question is left to
 * `RoomClient`, so this component keeps no progress of its own.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { getReadyTime } from "../../../protocol/trivia-phase.ts";
import { answerLetters, hasMedia, optionOf, pictureOf } from "../../../protocol/trivia-question.ts";
import { RoomClient } from "../../room/room-client.ts";
import { countdownOf } from "../countdown.ts";
import { AnswerOption, hasLongOption } from "../game/answer-option.ts";
import { TimeStrip } from "../game/time-strip.ts";
import { TriviaClock } from "../trivia-clock.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { TriviaService } from "../trivia-service.ts";
import { CampusClip } from "./campus-clip.ts";

/** The question of somebody who plays alone, and the time that is left for all questions. */
@Component({
  selector: "campus-question",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnswerOption, CampusClip, MatButton, QuestionPicture, TimeStrip],
  templateUrl: "./campus-question.html",
  styleUrls: ["../game/question.css", "./campus-question.css"],
})
export class CampusQuestion {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaService);
  readonly #clock = inject(TriviaClock);
  /**
   * Fields, as a template reaches imported functions and constants only through its class.
   */
  readonly letters = answerLetters;
  readonly optionOf = optionOf;
  readonly hasMedia = hasMedia;
  readonly pictureOf = pictureOf;
  readonly hasLongOption = hasLongOption;

  /**
   * One countdown for all questions together, so it doesn't begin again with the next one. An
   * unknown total counts as 0.
   */
  get countdown() {
    const { startedAt, TS_campusTriviaTotalTime } = this.trivia;
    return countdownOf(startedAt + getReadyTime, TS_campusTriviaTotalTime ?? 0, this.#clock.now);
  }

  /**
   * Undefined until the current question has a step, so that no option is marked.
   */
  get chosen() {
    return this.trivia.campusSteps[this.trivia.TS_startParticipantQuestionIndexStatus]?.letter;
  }

  /**
   * Takes the heading from the template, which must make it focusable, as `focus()` does nothing
   * on a plain heading.
   */
  nextParticipantQuestion(heading: HTMLElement) {
    this.roomClient.leaveCampusQuestion();
    heading.focus(); // the next question is read from its beginning
  }
}
