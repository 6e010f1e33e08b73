import { ChangeDetectionStrategy, Component, inject, input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatDialogActions, MatDialogContent, MatDialogRef, MatDialogTitle } from "@angular/material/dialog";
import { simpleMarkup } from "../toasts/markup.ts";

export interface Answer {
  text: string;
  /** What the dialog closes with. */
  result: string;
  /** Ends or deletes something. */
  isDanger?: boolean;
}

/** What the tables of questions hold. A notice has only a yes. */
export interface QuestionTexts {
  title?: string;
  question: string;
  no?: string;
  yes: string;
  /** Nothing ends or is lost by a yes, so its button isn't red. */
  isHarmless?: boolean;
}

export const answersOf = ({ no, yes, isHarmless }: QuestionTexts): Answer[] => [
  ...(no ? [{ text: no, result: "no" }] : []),
  { text: yes, result: "yes", isDanger: !isHarmless },
];

/** Title, one question and its answers: the body of the shared dialogs. The last answer is the main one. */
@Component({
  selector: "dialog-question",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogActions, MatDialogContent, MatDialogTitle],
  styles: "p { overflow-wrap: anywhere; }",
  template: `
    <h2 mat-dialog-title>{{ heading() }}</h2>
    @if (question()) {
      <mat-dialog-content>
        <p class="told" [id]="dialog.id + '-text'" [innerHTML]="simpleMarkup(question())"></p>
      </mat-dialog-content>
    }
    <mat-dialog-actions align="end">
      @for (answer of answers(); track answer.result) {
        @if ($last) {
          <button matButton="filled" [class.vimo-danger]="answer.isDanger" (click)="dialog.close(answer.result)">
            {{ answer.text }}
          </button>
        } @else {
          <button matButton (click)="dialog.close(answer.result)">{{ answer.text }}</button>
        }
      }
    </mat-dialog-actions>
  `,
})
export class Question {
  readonly heading = input.required<string>();
  readonly question = input("");
  readonly answers = input.required<readonly Answer[]>();
  readonly dialog = inject<MatDialogRef<unknown, string>>(MatDialogRef);
  readonly simpleMarkup = simpleMarkup;
}
