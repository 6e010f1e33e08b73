import { ChangeDetectionStrategy, Component, DestroyRef, inject } from "@angular/core";
import { MAT_DIALOG_DATA, MatDialogRef } from "@angular/material/dialog";
import { Question } from "./question.ts";

export interface ConfirmData {
  headerMessage: string;
  descriptionMessage?: string;
  /** A button for each text that is not empty. */
  yesOptionMessage?: string;
  noOptionMessage?: string;
  okayOptionMessage?: string;
  /** It tells what happens by itself in ten seconds, and then closes by itself too. */
  countsDown?: boolean;
}
export type ConfirmResult = "yes" | "no" | "okay";

/** A question or notice that stays until it is answered, or until who opened it closes it. */
@Component({
  selector: "confirm",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question
    [heading]="data.headerMessage"
    [question]="data.descriptionMessage ?? ''"
    [answers]="answers"
  />`,
})
export class ConfirmDialog {
  readonly data: ConfirmData = inject(MAT_DIALOG_DATA);
  readonly #dialog = inject<MatDialogRef<ConfirmDialog, ConfirmResult>>(MatDialogRef);
  answers = this.#answers(this.data.okayOptionMessage);

  constructor() {
    this.#dialog.disableClose = true;
    if (this.data.countsDown) this.#countDown(10);
  }

  #answers(okay: string | undefined) {
    const { noOptionMessage, yesOptionMessage } = this.data;
    return [
      { text: noOptionMessage ?? "", result: "no" },
      { text: okay ?? "", result: "okay" },
      { text: yesOptionMessage ?? "", result: "yes" },
    ].filter((answer) => answer.text);
  }

  #countDown(seconds: number) {
    const show = () => (this.answers = this.#answers(`${this.data.okayOptionMessage ?? ""} (${String(seconds)})`));
    show();
    const timer = setInterval(() => {
      seconds--;
      show();
      if (seconds === 0) this.#dialog.close("okay");
    }, 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
