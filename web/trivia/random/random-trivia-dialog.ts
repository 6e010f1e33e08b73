/*
 * Lets a person draw a new set of random questions from a dialog. One choice object, started from
 * the chips of the set that the panel holds, is shared: the form receives it, and Update passes
 * the same object to RandomSets. The dialog closes itself only when that draw reports success, and
 * the button is disabled while RandomSets is busy.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import {
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { TriviaPanelState } from "../panel/panel-state.ts";
import { RandomChoice } from "./random-choice.ts";
import { RandomForm } from "./random-form.ts";
import { RandomSets } from "./random-sets.ts";

/** Draws other questions than the current ones. */
@Component({
  selector: "random-trivia-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatDialogActions,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatIcon,
    MatIconButton,
    RandomForm,
  ],
  template: `
    <h2 mat-dialog-title>Random Trivia</h2>
    <mat-dialog-content><random-form [choice]="choice" /></mat-dialog-content>
    <mat-dialog-actions align="end">
      <button matButton mat-dialog-close>Cancel</button>
      <button matButton="filled" [disabled]="sets.isBusy" [attr.aria-busy]="sets.isBusy" (click)="result()">
        Update
      </button>
    </mat-dialog-actions>
    <button matIconButton mat-dialog-close aria-label="Close"><mat-icon>close</mat-icon></button>
  `,
})
export class RandomTriviaDialogComponent {
  readonly sets = inject(RandomSets);
  readonly #dialog = inject(MatDialogRef);
  /**
   * Reads the drawn set once, when the dialog is made. Without a set, the choice starts from
   * undefined.
   */
  readonly choice = new RandomChoice(inject(QuestionBankRemote), inject(TriviaPanelState).drawnSet?.chips);

  async result() {
    // A draw with a falsy result leaves the dialog open, so the choice is still there for another
    // try.
    if (await this.sets.draw(this.choice)) this.#dialog.close();
  }
}
