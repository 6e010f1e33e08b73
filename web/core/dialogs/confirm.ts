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
}
export type ConfirmResult = "Yes" | "No" | "Okay";

/** What happens by itself shortly; the notice then closes by itself too. */
const countsDown = "in 10 Seconds";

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
    if (this.data.okayOptionMessage && this.data.descriptionMessage?.includes(countsDown)) this.#countDown(10);
  }

  #answers(okay: string | undefined) {
    const { noOptionMessage, yesOptionMessage } = this.data;
    return [
      { text: noOptionMessage ?? "", result: "No" },
      { text: okay ?? "", result: "Okay" },
      { text: yesOptionMessage ?? "", result: "Yes" },
    ].filter((answer) => answer.text);
  }

  #countDown(seconds: number) {
    const text = this.data.okayOptionMessage?.replace(/\s*\(\d+\)$/, "") ?? "";
    const timer = setInterval(() => {
      seconds--;
      this.answers = this.#answers(`${text} (${String(seconds)})`);
      if (seconds === 0) this.#dialog.close("Okay");
    }, 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
