/*
 * Gives the view of the drawn questions its access to the shared panel state and to RandomSets,
 * which does the work on the set. What is done here is small: opening the dialog for random trivia
 * and changing a question's time.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatFormField, MatLabel } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatOption, MatSelect } from "@angular/material/select";
import type { TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { Named } from "../../core/look/named.ts";
import { answerTimes } from "../questions/answer-times.ts";
import { QuestionList } from "../questions/question-list.ts";
import { TriviaPanelState } from "../panel/panel-state.ts";
import { RandomSets } from "./random-sets.ts";
import { RandomTriviaDialogComponent } from "./random-trivia-dialog.ts";

/** The drawn questions, for their host to look through. */
@Component({
  selector: "random-questions",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatFormField, MatIcon, MatIconButton, MatLabel, MatOption, MatSelect, Named, QuestionList],
  templateUrl: "./random-questions.html",
  styleUrl: "./random-questions.css",
})
export class RandomQuestions {
  readonly panel = inject(TriviaPanelState);
  readonly sets = inject(RandomSets);
  readonly #dialog = inject(MatDialog);
  readonly answerTimes = answerTimes;

  randomTriviaDialog() {
    openDialog(this.#dialog, RandomTriviaDialogComponent);
  }

  vimoriaMyQuestionValueChange(question: TriviaQuestion, time: string) {
    // Changes the question object itself and sends nothing. RandomSets sends the questions of the
    // drawn set when the host leaves the list and answers yes.
    question.time = Number(time);
  }
}
