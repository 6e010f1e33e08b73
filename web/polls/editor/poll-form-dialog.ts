/*
 * Holds the form for a poll's question, type and options, and passes the result to the save
 * function that its opener supplies. The shown set decides which options are visible, while the
 * form has a control for every possible letter from the start, so adding and removing an option
 * changes the set and not the form's structure. Saving makes the whole dialog inert until the
 * answer comes. Success closes it, and a refusal leaves it open with everything typed.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormControl, FormGroup, ReactiveFormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { ErrorStateMatcher, ShowOnDirtyErrorStateMatcher } from "@angular/material/core";
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatRadioModule } from "@angular/material/radio";
import {
  lettersOf,
  optionKey,
  type OptionKey,
  pollLetters,
  type PollLetter,
  pollLimits,
  type PollQuestionBank,
} from "../../../protocol/poll-record.ts";
import { askBeforeReload } from "../../core/losses.ts";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { isRemovable, nextOption } from "./option-rows.ts";
import { tidied } from "./poll-texts.ts";

/**
 * Text of spaces alone counts as blank, as tidying would leave nothing of it.
 */
const notBlank = ({ value }: { value: string }) => (value.trim() ? null : { blank: true });
const textField = (text: string | null | undefined, isNeeded = false) =>
  new FormControl(text ?? "", { nonNullable: true, validators: isNeeded ? notBlank : null });

export interface PollFormData {
  /** The saved poll that is changed; null for a new one. */
  poll: PollQuestionBank | null;
  pollType: "Public" | "Private";
  /** Whether its audience doesn't know each other, so that polls can't be open. */
  isWebinar: boolean;
  /** Saves the poll. Resolves with whether that worked. */
  save: (poll: PollQuestionBank) => Promise<boolean>;
}

/** Writes a new poll, or changes the one that it is opened with. */
@Component({
  selector: "poll-form-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [
    MatButton,
    MatCheckbox,
    MatDialogModule,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatRadioModule,
    ReactiveFormsModule,
  ],
  providers: [{ provide: ErrorStateMatcher, useClass: ShowOnDirtyErrorStateMatcher }],
  templateUrl: "./poll-form-dialog.html",
  styleUrl: "./poll-form-dialog.css",
})
export class PollFormDialog {
  /**
   * The fields below read this while they are initialised, and shown and form also need poll, so
   * their order matters.
   */
  readonly #data = inject<PollFormData>(MAT_DIALOG_DATA);
  readonly #dialog = inject(MatDialogRef);
  readonly #focus = fieldFocus();
  readonly poll = this.#data.poll;
  readonly isWebinar = this.#data.isWebinar;
  readonly limits = pollLimits;
  /**
   * A new poll starts with the two options that can't be removed; a saved one with the letters it
   * uses.
   */
  readonly shown = new Set<PollLetter>(this.poll ? lettersOf(this.poll) : ["A", "B"]);
  readonly title = this.poll ? "Update Poll" : "Create Poll";
  /**
   * Drives the host's inert attribute as well as the guard in save().
   */
  isSaving = false;

  /**
   * Only the question and options A and B must be filled in: letter < "C" is true for those two
   * and false from C on. An option without stored text starts as an empty string.
   */
  readonly form = new FormGroup({
    pollType: new FormControl(this.#data.pollType, { nonNullable: true }),
    questionText: textField(this.poll?.questionText, true),
    ...(Object.fromEntries(
      pollLetters.map((letter) => [optionKey(letter), textField(this.poll?.[optionKey(letter)], letter < "C")]),
    ) as Record<OptionKey, FormControl<string>>),
  });

  constructor() {
    askBeforeReload(() => this.form.dirty);
  }

  get letters() {
    // Filters the full list instead of spreading the set, so the letters stay in alphabetical
    // order whatever order they were added in.
    return pollLetters.filter((letter) => this.shown.has(letter));
  }

  get nextOption() {
    return nextOption(this.shown);
  }

  readonly keyOf = optionKey;
  lengthOf = (letter: PollLetter) => this.form.controls[optionKey(letter)].value.length;
  isRemovable = (letter: PollLetter) => isRemovable(letter, this.shown);

  add(letter: PollLetter) {
    this.shown.add(letter);
    // Relies on the template giving each option's field an id such as optionC.
    this.#focus(`#option${letter}`);
  }

  remove(letter: PollLetter) {
    this.shown.delete(letter);
    // save() sends the controls of hidden options too, so text left here would still be stored. It
    // would also reappear when the option is added again.
    this.form.controls[optionKey(letter)].setValue("");
  }

  async save() {
    // Enter can submit again before the inert state is drawn, so a second call during a save has
    // to end here.
    if (this.form.invalid || this.isSaving) return;
    this.isSaving = true;
    const { pollType, ...texts } = this.form.getRawValue();
    // Texts are tidied only on their way out; the fields keep what was typed. A new poll has no
    // pollId, which makes PollActions store it as new instead of updating one. A failed save has
    // to resolve with false, as it does there, for the dialog to become usable again.
    const isSaved = await this.#data.save({ ...tidied(texts), pollType, pollId: this.poll?.pollId });
    this.isSaving = false;
    if (isSaved) this.#dialog.close();
  }
}
