import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { type ConfirmationName, confirmationOf } from "./confirmation-texts.ts";
import { answersOf, Question } from "./question.ts";

export interface DeleteConfirmationData {
  name: ConfirmationName;
  /** Markup that follows the question: what only its asker knows, such as whom it is about. */
  more?: string;
}

/** Asks what `confirmation-texts.ts` has, mostly before something is lost. Closes with "yes"; anything else is a no. */
@Component({
  selector: "delete-confirmation-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question [heading]="texts.title ?? 'Confirm?'" [question]="question" [answers]="answers" />`,
})
export class DeleteConfirmationDialog {
  readonly data: DeleteConfirmationData = inject(MAT_DIALOG_DATA);
  readonly texts = confirmationOf(this.data.name);
  readonly question = this.texts.question + (this.data.more ? ` ${this.data.more}` : "");
  readonly answers = answersOf(this.texts);
}
