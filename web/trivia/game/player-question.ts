/*
 * Shows a player the current question and, once time is up, how their group did. Everything is
 * derived on read from the game, the run and the room, with no state kept here. The marks and the
 * result text both go through the right answer getter, which holds the answer back until the
 * countdown is below zero, so neither can give it away early.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { type AnswerLetter, answerLetters, hasMedia, optionOf, pictureOf } from "../../../protocol/trivia-question.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { RoomClient } from "../../room/room-client.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { TriviaVideoPlayer } from "../media/trivia-video-player.ts";
import { TriviaGame } from "../trivia-game.ts";
import { AnswerOption, hasLongOption, type OptionMark } from "./answer-option.ts";
import { GameRun } from "./game-run.ts";
import { TimeStrip } from "./time-strip.ts";

/** The current question for its players, with what their group has chosen. */
@Component({
  selector: "player-question",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnswerOption, Avatar, QuestionPicture, TimeStrip, TriviaVideoPlayer],
  templateUrl: "./player-question.html",
  styleUrls: ["./question.css", "./player-question.css"],
})
export class PlayerQuestion {
  readonly roomClient = inject(RoomClient);
  readonly trivia = inject(TriviaGame);
  readonly run = inject(GameRun);
  readonly letters = answerLetters;
  readonly optionOf = optionOf;
  readonly hasMedia = hasMedia;
  readonly pictureOf = pictureOf;
  readonly hasLongOption = hasLongOption;

  get answer() {
    return this.trivia.TS_QuestionAnswerStatus;
  }

  get isTimeUp() {
    // Strictly below zero: at 0 seconds time is not up yet, at -1 it is. Without a countdown 0 is
    // assumed, so a missing one doesn't reveal the answer.
    return (this.run.countdown?.seconds ?? 0) < 0;
  }

  /** The right answer, but not before everybody's clock has run out. */
  get rightAnswer() {
    return this.isTimeUp ? this.trivia.TS_participantCorrectAnswer : "";
  }

  markOf(letter: AnswerLetter): OptionMark {
    const isChosen = this.answer?.answerValue === letter;
    // The right letter is tested first, so a correct choice shows as "right" and not as "chosen".
    // If the group chose one letter and another is right, theirs becomes "wrong", the other
    // "right" and the remaining ones "rest". Before the reveal, just the group's own choice is
    // marked.
    if (this.rightAnswer === letter) return "right";
    if (this.rightAnswer) return isChosen ? "wrong" : "rest";
    return isChosen ? "chosen" : null;
  }

  get result() {
    if (!this.rightAnswer) return "";
    // A missing answer is told apart before the comparison, which would otherwise call it
    // incorrect.
    if (!this.answer?.answerValue) return "Nobody in your group answered.";
    return this.answer.answerValue === this.rightAnswer ? "Well done. Correct Answer." : "Sorry! Incorrect Answer.";
  }

  get members() {
    const { ME_me, GS_myGroupPeers } = this.roomClient;
    // The own name is added last, after those of the group's other peers.
    return [...GS_myGroupPeers.map(({ displayName }) => displayName), ME_me?.displayName ?? ""];
  }
}
