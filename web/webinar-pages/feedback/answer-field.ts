/*
 * Shows one question and reports what is chosen or typed. The component never stores an answer
 * itself: it emits the new value, and the parent has to pass it back through the input for the
 * field to show it.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import type { FeedbackAnswer } from "../../../protocol/rest/feedback-calls.ts";
import { type FeedbackQuestion, starLimits } from "../../../protocol/webinar/feedback-form.ts";
import { getQuestionCharacterLimit } from "./question-kinds.ts";

export type Answer = FeedbackAnswer["answer"];

/** One question of a feedback form, as visitors and a host who tries the form answer it. */
@Component({
  selector: "answer-field",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatFormFieldModule, MatIcon, MatInput],
  templateUrl: "./answer-field.html",
  styleUrl: "./answer-field.css",
})
export class AnswerField {
  @Input({ required: true }) question!: FeedbackQuestion;
  @Input({ required: true }) number = 1;
  @Input() answer: Answer | undefined;
  @Output() readonly answered = new EventEmitter<Answer>();
  /** The star under the pointer. */
  starHover = 0;

  /**
   * Eleven scores, 0 to 10.
   */
  readonly getNpsArray = Array.from({ length: 11 }, (_, score) => score);
  readonly lengthOf = (answer: Answer | undefined) => String(answer ?? "").length;

  get limit() {
    return getQuestionCharacterLimit(this.question);
  }
  get stars() {
    // A missing or zero maxRating falls back to the usual number. With 5 the result is 1, 2, 3, 4,
    // 5.
    return Array.from({ length: this.question.maxRating || starLimits.usual }, (_, star) => star + 1);
  }
  get name() {
    return `answer-${this.question.id}`;
  }

  /**
   * A list means several choices, so the label is looked up in it. Otherwise the answer is one
   * value.
   */
  isChecked = (label: string) => (Array.isArray(this.answer) ? this.answer.includes(label) : this.answer === label);

  setText(text: string) {
    this.answered.emit(text.slice(0, this.limit));
  }

  toggleCheckbox(label: string) {
    const chosen = Array.isArray(this.answer) ? this.answer : [];
    // Emits a new list and leaves the given one untouched. A label ticked later goes to the end.
    this.answered.emit(chosen.includes(label) ? chosen.filter((one) => one !== label) : [...chosen, label]);
  }

  /**
   * 9 and 10 are high, 7 and 8 are mid, and 0 to 6 are low.
   */
  bandOf = (score: number) => (score >= 9 ? "high" : score >= 7 ? "mid" : "low");
}
