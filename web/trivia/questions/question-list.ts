/*
 * Takes the questions as an input and never reorders them itself: a move goes out as two indexes,
 * and whoever owns the list has to pass in a new one.
 */
import { CdkDrag, CdkDropList } from "@angular/cdk/drag-drop";
import { NgTemplateOutlet } from "@angular/common";
import {
  ChangeDetectionStrategy,
  Component,
  ContentChild,
  EventEmitter,
  Input,
  Output,
  TemplateRef,
} from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import {
  answerLetters,
  hasMedia,
  optionOf,
  pictureOf,
  type TriviaQuestion,
} from "../../../protocol/trivia-question.ts";
import { OrderHandle } from "../../core/look/order-handle.ts";
import { formatClockLabel } from "../../core/dates/clock-labels.ts";
import { QuestionPicture } from "../media/question-media.ts";
import { QuestionVideo } from "../media/question-media-video.ts";

/**
 * Both count from 0 in the list as it was before the move. With three questions, 0 and 2 put the
 * first one last.
 */
interface Move {
  previousIndex: number;
  currentIndex: number;
}

/** Questions in the order of the game. The template inside adds what can be done with each. */
@Component({
  selector: "question-list",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CdkDrag, CdkDropList, MatIcon, MatTooltip, NgTemplateOutlet, OrderHandle, QuestionPicture, QuestionVideo],
  templateUrl: "./question-list.html",
  styleUrls: ["./letter.css", "./question-list.css"],
})
export class QuestionList {
  @Input({ required: true }) questions: readonly TriviaQuestion[] = [];
  @Output() readonly moved = new EventEmitter<Move>();
  /**
   * The question is the implicit value of the context, so a plain let variable in the template
   * receives it.
   */
  @ContentChild(TemplateRef) actions: TemplateRef<{ $implicit: TriviaQuestion }> | null = null;
  /**
   * A template reaches only members of its class, so the imported helpers are repeated as fields.
   */
  readonly letters = answerLetters;
  readonly optionOf = optionOf;
  readonly hasMedia = hasMedia;
  readonly pictureOf = pictureOf;
  readonly formatClockLabel = formatClockLabel;
  /** Which are open, by their index. */
  readonly panelOpenState: Partial<Record<number, boolean>> = {};
}
