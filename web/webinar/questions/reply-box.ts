/*
 * Draws one box that serves for answers and comments alike. The kind picks the wording here and,
 * through replies, the names of the service's fields that hold the text and the question whether
 * to discard it. The box itself therefore keeps no text: typing writes straight into the webinar
 * service, and Cancel, Recover and discarding go through QuestionActions.
 */
import { CdkTextareaAutosize } from "@angular/cdk/text-field";
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Input, Output } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { QuestionActions, replies, type ReplyKind } from "./question-actions.ts";

const words = {
  answer: { placeholder: "Type your answer here...", send: "Send" },
  comment: { placeholder: "Type your comment here...", send: "Post" },
};

/** The box for an answer or a comment below its question. It asks before it discards what is typed. */
@Component({
  selector: "reply-box",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkTextareaAutosize, FormsModule, MatButton],
  styleUrl: "./write-box.css",
  template: `
    <textarea
      cdkTextareaAutosize
      cdkAutosizeMinRows="2"
      cdkAutosizeMaxRows="8"
      maxlength="2000"
      [placeholder]="words[kind].placeholder"
      [attr.aria-label]="words[kind].placeholder"
      [(ngModel)]="actions.webinarService[replies[kind].text]"
    ></textarea>
    <div class="row">
      @if (actions.webinarService[replies[kind].isAsking]) {
        <span class="grow" role="alert">Are you sure?</span>
        <button matButton class="vimo-small" (click)="actions.discard(kind)">Cancel</button>
        <button matButton="filled" class="vimo-small" (click)="actions.recover(kind)">Recover</button>
      } @else {
        <span class="grow"></span>
        <button matButton class="vimo-small" (click)="actions.cancel(kind)">Cancel</button>
        <button
          matButton="filled"
          class="vimo-small"
          [disabled]="!actions.webinarService[replies[kind].text].trim()"
          (click)="send.emit()"
        >
          {{ words[kind].send }}
        </button>
      }
    </div>
  `,
})
export class ReplyBox {
  readonly actions = inject(QuestionActions);
  readonly replies = replies;
  readonly words = words;
  /**
   * The template looks up words and fields by it, so it must be there from the first drawing.
   */
  @Input({ required: true }) kind!: ReplyKind;
  /**
   * Carries no text, which the listener finds in the service. The button is disabled while the
   * trimmed text is empty, so "  " is not sent.
   */
  @Output() readonly send = new EventEmitter<void>();

  constructor() {
    fieldFocus()("textarea");
  }
}
