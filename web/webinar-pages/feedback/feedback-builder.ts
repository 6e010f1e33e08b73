/*
 * Lets a host edit, order, try out and check the questions of the feedback form. The form lives in
 * the wizard's feedbackData and is replaced as a whole: the editing methods build new questions
 * and pass them to change, which records the old form for undo before it stores the new one. Which
 * card is open, the trial answers and the messages belong to this component and end with it. The
 * check runs when the host goes on, and the wizard gets it too.
 */
import { type CdkDragDrop, CdkDrag, CdkDragHandle, CdkDropList, moveItemInArray } from "@angular/cdk/drag-drop";
import { ChangeDetectionStrategy, Component, DestroyRef, HostListener, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatSlideToggle } from "@angular/material/slide-toggle";
import {
  answerLimits,
  defaultFeedbackForm,
  type FeedbackFormConfig,
  type FeedbackOption,
  type FeedbackQuestion,
  isTextType,
  newOptionId,
  newQuestionId,
  questionTypes,
  starterQuestions,
  starLimits,
} from "../../../protocol/webinar/feedback-form.ts";
import { clock } from "../../core/dates/clock.ts";
import { asks } from "../../core/dialogs/asks.ts";
import { stepOf } from "../../core/keys.ts";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { FieldPanel, type PanelChange, type PanelField, type PanelValues } from "../../core/look/field-panel.ts";
import { Named } from "../../core/look/named.ts";
import { OrderHandle } from "../../core/look/order-handle.ts";
import { UndoButtons } from "../../core/look/undo-buttons.ts";
import { WebinarWizard } from "../wizard/webinar-wizard.ts";
import { type Answer, AnswerField } from "./answer-field.ts";
import {
  buildDefaultQuestion,
  fieldsOfKind,
  getQuestionCharacterLimit,
  hasOptions,
  kindOf,
  questionKinds,
  validateSchema,
} from "./question-kinds.ts";

/** The tab in which a host writes what people are asked afterwards. */
@Component({
  selector: "app-feedback-builder",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AnswerField,
    CdkDrag,
    CdkDragHandle,
    CdkDropList,
    FieldPanel,
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatSlideToggle,
    Named,
    OrderHandle,
    UndoButtons,
  ],
  templateUrl: "./feedback-builder.html",
  styleUrl: "./feedback-builder.css",
})
export class FeedbackBuilder {
  readonly parent = inject(WebinarWizard);
  readonly #dialog = inject(MatDialog);
  readonly #focusField = fieldFocus();
  /**
   * Keeps the order of the protocol's list and adds each kind's wording, for both the picker and
   * the type choice.
   */
  readonly questionTypes = questionTypes.map((type) => ({ type, ...questionKinds[type] }));
  readonly kindOf = kindOf;
  readonly hasOptions = hasOptions;
  editingQuestionId: string | null = null;
  showTypePicker = false;
  isPreviewMode = false;
  previewResponses: ReadonlyMap<string, Answer> = new Map();
  validationErrors: { questionId: string; message: string }[] = [];

  constructor() {
    this.history.endStep();
    // Stores a default form when there is none, and leaves an existing one alone. Without this the
    // schema getter would build a new default at each read, and methods that compare questions by
    // reference would find no match.
    this.parent.follow(() => (this.parent.feedbackData ??= defaultFeedbackForm()));
    // Kept in a constant because removing it later needs the same function that was added.
    const check = () => this.#isSound();
    this.parent.checks.add(check);
    // The wizard holds on to the check, so it has to be taken out with the tab. Otherwise it would
    // keep opening questions in a component that is gone.
    inject(DestroyRef).onDestroy(() => this.parent.checks.delete(check));
    // A form that already has problems opens at the first of them.
    if (validateSchema(this.schema).length) this.#isSound();
  }

  get history() {
    return this.parent.steps.feedback;
  }
  get schema() {
    return this.parent.feedbackData ?? defaultFeedbackForm();
  }
  get requiredCount() {
    return this.schema.questions.filter(({ required }) => required).length;
  }

  /** The properties of a question that are simple texts and numbers. */
  fieldsOf({ type }: FeedbackQuestion): PanelField[] {
    // Label and type are offered for each kind, and the rest depends on the type. Apart from the
    // type, a key is the name of the property that changeField writes.
    const fields: PanelField[] = [
      { kind: "text", key: "label", label: "Question Label" },
      {
        kind: "choice",
        key: "type",
        label: "Question Type",
        options: this.questionTypes.map((one) => ({ value: one.type, text: one.label })),
      },
    ];
    if (isTextType(type))
      fields.push(
        {
          kind: "text",
          key: "placeholder",
          label: "Placeholder Text",
          placeholder: "Hint shown inside the input field...",
        },
        { kind: "number", key: "characterLimit", label: "Character Limit", least: 1, most: answerLimits[type].most },
      );
    if (type === "star_rating")
      fields.push({
        kind: "number",
        key: "maxRating",
        label: "Number of Stars",
        least: starLimits.least,
        most: starLimits.most,
      });
    if (type === "nps")
      fields.push(
        { kind: "text", key: "minLabel", label: "Left Label", placeholder: "Not likely", isHalf: true },
        { kind: "text", key: "maxLabel", label: "Right Label", placeholder: "Extremely likely", isHalf: true },
      );
    return fields;
  }
  /**
   * Changes just the type that the compiler sees. The panel gets the question itself, not a copy.
   */
  valuesOf = (question: FeedbackQuestion) => question as unknown as PanelValues;

  /**
   * Gives the first message for a question, or "" when it has none.
   */
  getValidationError = (questionId: string) =>
    this.validationErrors.find((error) => error.questionId === questionId)?.message ?? "";

  change(fields: Partial<FeedbackFormConfig>, name: string | null = null) {
    // Has to come before the assignment, as it needs the form as it was.
    this.history.record(this.schema, name);
    this.parent.feedbackData = { ...this.schema, ...fields, updatedAt: clock.now() };
    // Messages are brought up to date just while some are showing. They go away as the host mends
    // the questions, and a form without messages isn't interrupted by new ones during typing. Once
    // the list is empty, it takes another full check to fill it.
    if (this.validationErrors.length) this.validationErrors = validateSchema(this.schema);
  }

  patchQuestion(id: string, fields: Partial<FeedbackQuestion>, name: string | null = null) {
    // Other questions keep their references, and the order stays the same.
    const questions = this.schema.questions.map((one) => (one.id === id ? { ...one, ...fields } : one));
    this.change({ questions }, name);
  }

  changeField(question: FeedbackQuestion, { key, value }: PanelChange) {
    // A type can't simply be patched in, because the properties of the old kind would stay behind.
    if (key === "type") this.changeQuestionType(question, String(value));
    else if (key === "characterLimit")
      this.patchQuestion(question.id, {
        characterLimit: getQuestionCharacterLimit({ ...question, characterLimit: Number(value) }),
      });
    else this.patchQuestion(question.id, { [key]: value }, `${key} of ${question.id}`);
  }

  /** Gives a question another kind. What only the old kind had is gone. */
  changeQuestionType({ id, label, required, locked }: FeedbackQuestion, type: string) {
    // Built from the few properties that carry over, not from the whole question. Stars turned
    // into a text question thus lose their maxRating. The fields of the new kind come last, so
    // they win over a property of the same name.
    const question: FeedbackQuestion = { id, type, label, required, locked, ...fieldsOfKind(type) };
    this.change({ questions: this.schema.questions.map((one) => (one.id === id ? question : one)) });
  }

  addQuestion(type: string) {
    const question = buildDefaultQuestion(type);
    this.change({ questions: [...this.schema.questions, question] });
    this.showTypePicker = false;
    // Comes after the change, so the card that should open belongs to a question that is already
    // in the form.
    this.#open(question.id);
  }

  duplicateQuestion(question: FeedbackQuestion) {
    // Question and options get new ids, since edits find their target by id and would otherwise
    // reach both. The options are copied one by one because a spread alone would share them with
    // the original. The copy is unlocked, so it can be deleted even when the original can't.
    const copy: FeedbackQuestion = {
      ...question,
      id: newQuestionId(),
      label: `${question.label} (copy)`,
      locked: false,
      ...(question.options && { options: question.options.map((option) => ({ ...option, id: newOptionId() })) }),
    };
    // The copy goes right behind its original: for a question at index 1 it lands at index 2. The
    // position is found by reference, so the question has to come from the current form.
    this.change({ questions: this.schema.questions.toSpliced(this.schema.questions.indexOf(question) + 1, 0, copy) });
    this.#open(copy.id);
  }

  canDeleteQuestion = ({ locked }: FeedbackQuestion) => !locked && this.schema.questions.length > 1;
  /**
   * Tests in the same order as the rule above, so the text names the reason that applies. Being
   * locked comes first, even for the last question.
   */
  getDeleteQuestionTitle(question: FeedbackQuestion) {
    if (question.locked) return "This default feedback question cannot be deleted";
    return this.schema.questions.length > 1 ? "Delete question" : "Feedback form must have at least 1 question";
  }

  removeQuestion(question: FeedbackQuestion) {
    // Asks again here, so a call that gets past a disabled button can't empty the form or drop a
    // locked question.
    if (this.canDeleteQuestion(question))
      this.change({ questions: this.schema.questions.filter((one) => one !== question) });
  }

  onQuestionDrop({ previousIndex, currentIndex }: CdkDragDrop<unknown>) {
    if (previousIndex === currentIndex) return;
    // moveItemInArray works in place, so it gets a copy. The old array belongs to the form that
    // the history is about to record.
    const questions = [...this.schema.questions];
    moveItemInArray(questions, previousIndex, currentIndex);
    this.change({ questions });
  }

  addOption({ id, options = [] }: FeedbackQuestion) {
    // The number follows from the count, so a question with two options gets "Option 3". A
    // question without a list starts at "Option 1".
    const option = { id: newOptionId(), label: `Option ${String(options.length + 1)}` };
    this.patchQuestion(id, { options: [...options, option] });
  }

  updateOption({ id, options = [] }: FeedbackQuestion, option: FeedbackOption, label: string) {
    const changed = options.map((one) => (one.id === option.id ? { ...one, label } : one));
    // The option's id is part of the name, so typing in one option can be told from typing in the
    // next.
    this.patchQuestion(id, { options: changed }, `option ${option.id}`);
  }

  removeOption({ id, options = [] }: FeedbackQuestion, option: FeedbackOption) {
    this.patchQuestion(id, { options: options.filter((one) => one !== option) });
  }

  moveOption({ id, options = [] }: FeedbackQuestion, from: number, to: number) {
    // Moving the first option up asks for index -1, and moving the last of three down asks for 3.
    // Both are ignored without a step in the history.
    if (from === to || to < 0 || to >= options.length) return;
    const moved = [...options];
    moveItemInArray(moved, from, to);
    this.patchQuestion(id, { options: moved });
    // Read now, as the focus may be gone by the time the timeout runs.
    const { activeElement } = document;
    setTimeout(() => (activeElement as HTMLElement | null)?.focus()); // a moved element loses it
  }

  toggleEditQuestion(id: string) {
    // Ends the step, so edits before and after opening or closing a card are kept apart.
    this.history.endStep();
    // A press on the open card closes it, and one on another card moves the editing there, so at
    // most one is open.
    this.editingQuestionId = this.editingQuestionId === id ? null : id;
  }

  togglePreviewMode() {
    this.isPreviewMode = !this.isPreviewMode;
    // Trial answers are dropped on the way in and on the way out, so each trial starts empty.
    this.previewResponses = new Map();
    this.editingQuestionId = null;
    this.showTypePicker = false;
  }

  setPreview(questionId: string, answer: Answer) {
    // Makes a new map instead of altering the old one, so the change shows up as a new value.
    this.previewResponses = new Map(this.previewResponses).set(questionId, answer);
  }

  async confirmReset() {
    const isMeant = await asks(this.#dialog, {
      headerMessage: "Reset to defaults?",
      descriptionMessage:
        "This will replace all your current questions with the default set and clear the form title & description.",
      noOptionMessage: "Cancel",
      yesOptionMessage: "Reset",
    });
    if (!isMeant) return;
    // The open question is about to be replaced, so its card is closed first.
    this.editingQuestionId = null;
    // Goes through change like other edits, so undo brings the old questions, title and
    // description back.
    this.change({ questions: starterQuestions(), title: "", description: "" });
  }

  undo() {
    // Assigns directly, as change would record the undo as a new step and give the form a new
    // time.
    this.parent.feedbackData = this.history.undo(this.schema);
  }
  redo() {
    this.parent.feedbackData = this.history.redo(this.schema);
  }

  goNext() {
    // The host stays on this tab while a question has a problem, and the check has then opened it.
    if (this.#isSound()) this.parent.setTab("email");
  }

  @HostListener("document:keydown", ["$event"]) handleKeyDown(event: KeyboardEvent) {
    const step = stepOf(event);
    // While the wizard is loading, the keys do nothing here and the browser keeps its own
    // handling.
    if (!step || this.parent.loading) return;
    this[step]();
    event.preventDefault();
  }

  /** Opens the first question that can't be asked like this, if there is one. */
  #isSound() {
    // Keeps the whole list, so other questions can show their messages too, though just the first
    // is opened.
    this.validationErrors = validateSchema(this.schema);
    const [first] = this.validationErrors;
    if (!first) return true;
    // Leaves the trial view, so the host is back among the cards where the question can be mended.
    this.isPreviewMode = false;
    this.#open(first.questionId);
    return false;
  }

  #open(questionId: string) {
    this.editingQuestionId = questionId;
    // The selector needs no id because one card at most is open. It means the first input of that
    // card.
    this.#focusField(".fb-card__body input");
  }
}
