/*
 * Leads a host through a question: show the options, show the answer, go on. What is offered
 * follows from the phase and the done flag in the shared game run, so this component keeps no
 * progress of its own. The question's video belongs to a service, and is ended both when the host
 * moves on and when this view goes away.
 */
import { ChangeDetectionStrategy, Component, inject, type OnDestroy } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { type AnswerLetter, answerLetters, hasMedia, optionOf, pictureOf } from "../../../protocol/trivia-question.ts";
import { ClipShare } from "../media/clip-share.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { QuestionVideo } from "../media/question-media-video.ts";
import { TriviaGame } from "../trivia-game.ts";
import { AnswerOption, hasLongOption, type OptionMark } from "./answer-option.ts";
import { GameRun } from "./game-run.ts";
import { TimeStrip } from "./time-strip.ts";

/** The current question for its host, with one next step at a time. */
@Component({
  selector: "host-question",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [AnswerOption, MatButton, MatIcon, QuestionPicture, QuestionVideo, TimeStrip],
  templateUrl: "./host-question.html",
  styleUrls: ["./question.css", "./host-question.css"],
})
export class HostQuestion implements OnDestroy {
  readonly clip = inject(ClipShare);
  readonly trivia = inject(TriviaGame);
  readonly run = inject(GameRun);
  readonly letters = answerLetters;
  readonly optionOf = optionOf;
  readonly hasMedia = hasMedia;
  readonly pictureOf = pictureOf;
  readonly hasLongOption = hasLongOption;

  ngOnDestroy() {
    // The clip lives in a service and doesn't end with this component, so it has to be ended here.
    this.clip.disableVideoShare();
  }

  get isInterview() {
    return this.trivia.TS_triviaMode === "Interview";
  }

  /** The next step, which has the filled button. */
  get next(): "options" | "answer" | "question" | null {
    const { phase, isQuestionDone } = this.run;
    if (phase === "asked") return "options";
    // Being done is checked before "timeUp", so a finished question leads on instead of offering
    // its answer again. Null means that no button is due: while groups answer, and after the last
    // question.
    if (isQuestionDone) return this.trivia.isLastQuestion ? null : "question";
    return phase === "timeUp" ? "answer" : null;
  }

  nextQuestion() {
    // Ends the clip while its own question is still the current one.
    this.clip.disableVideoShare();
    return this.run.nextQuestion();
  }

  markOf(letter: AnswerLetter): OptionMark {
    // Null leaves the options unmarked until the question is done. Then the correct letter gets
    // "right" and the others "rest".
    if (!this.run.isQuestionDone) return null;
    return this.run.hostQuestion?.correctOption === letter ? "right" : "rest";
  }

  get missing() {
    // Groups still to answer: with 5 groups and 3 answers it is 2. Before the options are out
    // nobody can answer, so it is 0.
    const { TS_totalTriviaPlayersCountObject: groups, TS_triviaPlayersAnswerCountObject: answered } = this.trivia;
    return this.run.hasOptions ? groups.length - answered.length : 0;
  }

  /** What the host waits for when no step is theirs. */
  get waiting() {
    const { phase, isQuestionDone } = this.run;
    if (phase === "answering") return "The groups are answering.";
    return isQuestionDone && this.trivia.isLastQuestion ? "The results come in a moment." : "";
  }
}
