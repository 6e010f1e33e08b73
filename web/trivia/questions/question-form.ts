/*
 * Connects the fields to the form that the editor owns, and holds no question data itself. The
 * editor's hasMoreOptions and submitted decide which options are listed and which errors are
 * marked. Saving goes to the editor as a change if a stored question is open, else as a new one.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { type AbstractControl, ReactiveFormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatError, MatFormField, MatHint, MatLabel, MatPrefix, MatSuffix } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatOption, MatSelect } from "@angular/material/select";
import { type AnswerLetter, answerLetters, pictureOf } from "../../../protocol/trivia-question.ts";
import { fieldFocus, FocusFirstField } from "../../core/look/field-focus.ts";
import { answerTimes } from "./answer-times.ts";
import { MediaSlotComponent } from "./media-slot.ts";
import { MediaSlots } from "./media-slots.ts";
import { QuestionEditor } from "./question-editor.ts";
import { TimePicker } from "./time-picker.ts";

/** The form for one question, new or changed. */
@Component({
  selector: "question-form",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    FocusFirstField,
    MatButton,
    MatError,
    MatFormField,
    MatHint,
    MatIcon,
    MatInput,
    MatLabel,
    MatOption,
    MatPrefix,
    MatSelect,
    MatSuffix,
    MediaSlotComponent,
    ReactiveFormsModule,
    TimePicker,
  ],
  templateUrl: "./question-form.html",
  styleUrls: ["./letter.css", "./question-form.css"],
})
export class QuestionFormComponent {
  readonly editor = inject(QuestionEditor);
  readonly form = this.editor.QuestionForm;
  readonly media = inject(MediaSlots);
  readonly questionSlots = ["questionText", "questionTextVideo"] as const;
  readonly pictureOf = pictureOf;
  readonly answerTimes = answerTimes;
  readonly #focusField = fieldFocus();

  /** Spaces are marked while they are typed, empty fields from the first attempt to save on. */
  readonly errors = {
    // A single space in a required field is marked at once. A field that was filled and emptied
    // again is dirty, but stays unmarked until submitted is set.
    isErrorState: (control: AbstractControl | null) =>
      !!control?.invalid && (this.editor.submitted || (control.dirty && control.value !== "")),
  };

  get letters() {
    return this.editor.hasMoreOptions ? answerLetters : answerLetters.slice(0, 2);
  }

  controlOf(letter: AnswerLetter) {
    return this.form.controls[`option${letter}`];
  }

  addOption() {
    this.editor.hasMoreOptions = true;
    // The letters include C only once hasMoreOptions is true, so that is set first.
    this.#focusField('mat-form-field:has([data-letter="C"]) input');
  }

  setClip(end: "startTimeDuration" | "endTimeDuration", time: string) {
    this.form.controls[end].setValue(time);
    // Setting a value by code doesn't make a control dirty, as typing does. The mark reaches the
    // whole form, and backtoMainMenu reads it to ask before changes are discarded.
    this.form.controls[end].markAsDirty();
  }

  async save() {
    await (this.editor.updated ? this.editor.updateQuestion() : this.editor.saveNewQuestion());
    // A finished save resets the form and with it submitted. After a refused or failed one it is
    // still true, and the focus isn't moved.
    if (!this.editor.submitted) this.#focusField("textarea"); // for the next question
  }
}
