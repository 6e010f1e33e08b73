/*
 * Looks up the texts for the given status and shows them as a question with its answers. The
 * fields are set from top to bottom, so the data and texts must stay above what reads them.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { answersOf, Question } from "../../core/dialogs/question.ts";
import { type TriviaQuestion, triviaQuestions } from "./trivia-texts.ts";

export interface TriviaDialogData {
  status: keyof typeof triviaQuestions;
  /** Whether everybody plays alone. */
  isTest?: boolean;
}

/** Asks before something of the trivia is given up. Closes with "yes" or "no". */
@Component({
  selector: "trivia-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question [heading]="heading" [question]="question" [answers]="answers" />`,
})
export class TriviaDialogComponent {
  readonly #data = inject<TriviaDialogData>(MAT_DIALOG_DATA);
  readonly texts: TriviaQuestion = triviaQuestions[this.#data.status];
  /**
   * Falls back to the usual question where a text has no ofTest, as with "Stop Playing Trivia".
   */
  readonly question = (this.#data.isTest && this.texts.ofTest) || this.texts.question;
  readonly heading = this.texts.title ?? "Are you sure?";
  readonly answers = answersOf(this.texts);
}
