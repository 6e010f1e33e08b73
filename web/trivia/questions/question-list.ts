import { CdkDrag, CdkDragHandle, CdkDropList } from "@angular/cdk/drag-drop";
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import { answerLetters, hasMedia, optionOf, pictureOf } from "../../../protocol/trivia-question.ts";
import { Named } from "../../core/look/named.ts";
import { clockText } from "../countdown.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { QuestionVideo } from "../media/question-media-video.ts";
import { QuestionEditor } from "./question-editor.ts";

/** The host's questions, in the order in which they are played. */
@Component({
  selector: "question-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CdkDrag,
    CdkDragHandle,
    CdkDropList,
    MatIcon,
    MatIconButton,
    MatTooltip,
    Named,
    QuestionPicture,
    QuestionVideo,
  ],
  templateUrl: "./question-list.html",
  styleUrls: ["./letter.css", "./question-list.css"],
})
export class QuestionList {
  readonly editor = inject(QuestionEditor);
  readonly letters = answerLetters;
  readonly optionOf = optionOf;
  readonly hasMedia = hasMedia;
  readonly pictureOf = pictureOf;
  readonly clockText = clockText;
  /** By their places, not their questions. */
  readonly panelOpenState: Partial<Record<number, boolean>> = {};

  /** The arrow keys move a question as the mouse does. */
  moveByKey(event: KeyboardEvent, previousIndex: number) {
    const currentIndex = previousIndex + (event.key === "ArrowUp" ? -1 : event.key === "ArrowDown" ? 1 : 0);
    if (currentIndex === previousIndex || !this.editor.questionsBank?.[currentIndex]) return;
    event.preventDefault();
    const handle = event.currentTarget as HTMLElement;
    this.editor.question_dragged({ previousIndex, currentIndex });
    setTimeout(() => handle.focus()); // a moved element loses it
  }
}
