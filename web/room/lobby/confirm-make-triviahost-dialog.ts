/*
 * Puts a yes-or-no question whose text comes from whoever opens the dialog.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { type Answer, Question } from "../../core/dialogs/question.ts";

export interface TriviaHostQuestion {
  Message: string;
}

/** Asks before somebody else becomes the trivia's host. */
@Component({
  selector: "confirm-make-triviahost-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question heading="Confirm?" [question]="Message" [answers]="answers" />`,
})
export class ConfirmMakeTriviaHostDialog {
  /**
   * Needs data from the opener: without it the token holds `null`, and reading `Message` throws.
   */
  readonly Message = inject<TriviaHostQuestion>(MAT_DIALOG_DATA).Message;
  /**
   * Both results are truthy strings, so the caller has to compare with "yes".
   */
  readonly answers: Answer[] = [
    { text: "No", result: "no" },
    { text: "Yes", result: "yes", isDanger: true },
  ];
}
