import { inject, Service } from "@angular/core";
import { type AbstractControl, FormControl, FormGroup, type ValidationErrors, Validators } from "@angular/forms";
import { MatDialog } from "@angular/material/dialog";
import { moveItemInArray } from "@angular/cdk/drag-drop";
import { clipProblem } from "../../../protocol/question-clip.ts";
import {
  type AnswerLetter,
  optionOf,
  pictureOf,
  tidied,
  type TriviaQuestion,
} from "../../../protocol/trivia-question.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { TriviaDialogComponent, type TriviaDialogData } from "../dialogs/trivia-dialog.ts";
import { triviaMessages, type triviaQuestions } from "../dialogs/trivia-texts.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { type QuestionDraft, TriviaPanelState } from "../panel/panel-state.ts";
import { MediaSlots } from "./media-slots.ts";
import { slotsOf } from "./slot-media.ts";

const usualTime = "30000";
const notBlank = ({ value }: AbstractControl<string>) => (value.trim() ? null : { blank: true });
const text = (...validators: ((control: AbstractControl<string>) => ValidationErrors | null)[]) =>
  new FormControl("", { nonNullable: true, validators });

function formValueOf(question: TriviaQuestion) {
  const { questionText, optionA, optionB, correctOption, time } = question;
  const [optionC, optionD] = [optionOf(question, "C"), optionOf(question, "D")];
  const { startTimeDuration, endTimeDuration } = question;
  return {
    questionText,
    optionA,
    optionB,
    optionC,
    optionD,
    correctOption,
    time: String(time),
    startTimeDuration: startTimeDuration ?? "",
    endTimeDuration: endTimeDuration ?? "",
  };
}

/** The host's own questions: the one that is being written, and all that the event has. */
@Service()
export class QuestionEditor {
  readonly #room = inject(RoomClient);
  readonly #panel = inject(TriviaPanelState);
  readonly #remote = inject(QuestionBankRemote);
  readonly #media = inject(MediaSlots);
  readonly #dialog = inject(MatDialog);
  readonly #toasts = inject(ToastService);

  readonly QuestionForm = new FormGroup({
    questionText: text(notBlank),
    optionA: text(notBlank),
    optionB: text(notBlank),
    optionC: text((control) => this.#wordsBesidePicture("C", control)),
    optionD: text((control) => this.#wordsBesidePicture("D", control)),
    correctOption: new FormControl<AnswerLetter | "">("", { nonNullable: true, validators: Validators.required }),
    time: new FormControl(usualTime, { nonNullable: true }),
    startTimeDuration: text(),
    endTimeDuration: text(),
  });
  /** The event's questions, in the order of the game; null until they have loaded. */
  questionsBank: TriviaQuestion[] | null = null;
  /** Why they couldn't be loaded, or empty. */
  bankError = "";
  /** The open tab: writing questions, or "My Questions". */
  selectedIndex = 0;
  /** The stored question that is being changed, or null. */
  updated: TriviaQuestion | null = null;
  hasMoreOptions = false;
  /** Whether missing entries are marked, from the first attempt to save on. */
  submitted = false;
  isSaving = false;
  questionSaveError = "";
  /** What is wrong with the chosen part of the video, or empty. */
  startTimeErrorMessage = "";
  #bankOf = "";
  #making = this.#remote.newQuestion();
  #wish = 0;

  constructor() {
    this.#openLastDraft();
    this.QuestionForm.valueChanges.subscribe(() => {
      const { updated } = this;
      this.#forgetDraft(updated);
      if (!this.QuestionForm.dirty) return;
      const written = this.QuestionForm.getRawValue();
      this.#panel.questionDrafts.push({ updated, written, media: this.#media.slots });
    });
  }

  get eventNumber() {
    return this.#room._roomId ?? "";
  }

  /** Loads the questions for somebody who becomes the trivia host during a game. */
  async expectBank() {
    if (!this.questionsBank || this.#bankOf !== this.eventNumber) await this.getAllQuestion();
  }

  /** Loads the questions. Only the trivia's host gets them, as they have the answers. */
  async getAllQuestion() {
    if (!this.#room.ME_me?.isTriviaHost) return;
    const { eventNumber } = this;
    if (this.#bankOf && this.#bankOf !== eventNumber) this.#startOver();
    this.#bankOf = eventNumber;
    const wish = ++this.#wish;
    try {
      const { questionBank } = await this.#remote.getquestionbytriviatype(eventNumber, "normal");
      if (wish !== this.#wish) return; // an older list may still have deleted questions
      this.questionsBank = questionBank;
      this.bankError = "";
    } catch (error) {
      if (wish === this.#wish)
        this.bankError = reasonOf(error, "Your questions could not be loaded. Check your connection and try again.");
    }
  }

  /** Resolves with whether it was saved. If not, the form says why. */
  async saveNewQuestion() {
    const question = this.#written();
    if (!question) return false;
    return this.#save(
      () => this.#making.store({ ...question, eventId: this.eventNumber, triviaType: "normal" }),
      triviaMessages.Submitted,
    );
  }

  async updateQuestion() {
    const { updated } = this;
    const question = this.#written();
    if (!question || !updated) return;
    await this.#save(() => this.#remote.editquestion({ ...updated, ...question }), triviaMessages.Updated);
  }

  editQuestion(question: TriviaQuestion) {
    this.#open(question);
    this.selectedIndex = 0;
    this.#panel.TS_showpanel = "questionpanel";
  }

  /** Follows a chosen or removed picture or video. */
  mediaChanged() {
    this.#lookAtPictures();
    this.QuestionForm.markAsDirty();
    this.QuestionForm.updateValueAndValidity();
  }

  /** Leaves this question. The one that was left for it comes back, if any. */
  questionformreset() {
    if (this.updated) this.selectedIndex = 1;
    this.#media.discard();
    this.#forgetDraft(this.updated);
    this.#openLastDraft();
  }

  async backtoMainMenu() {
    if (this.updated && this.QuestionForm.dirty && !(await this.#confirms("Discard Changes"))) return;
    if (this.updated) this.questionformreset();
    else if (this.#isComplete && !(await this.saveNewQuestion())) return; // no "add another" after the last one
    this.selectedIndex = 0;
    this.#panel.TS_showpanel = "mainpanel";
    await this.getAllQuestion();
  }

  async deleteQuestion({ questionId }: TriviaQuestion) {
    if (!(await this.#confirms("Delete"))) return;
    await this.#delete(async () => {
      await this.#remote.deletequestion(questionId);
      void this.#deleteRest(questionId);
      this.#toasts.toast(triviaMessages.Deleted, ToastKind.Danger);
      return [questionId];
    });
  }

  async deleteAllQuestion() {
    if (!(await this.#confirms("Delete All"))) return;
    await this.#delete(async () => {
      const deleted = (this.questionsBank ?? []).map(({ questionId }) => questionId);
      await this.#remote.deleteallquestion(this.eventNumber);
      for (const questionId of deleted) void this.#deleteRest(questionId);
      this.#toasts.toast(triviaMessages["Questions Deleted"], ToastKind.Danger);
      return deleted;
    });
  }

  tabClick(index: number) {
    this.selectedIndex = index;
    if (index === 1) void this.getAllQuestion();
  }

  /** Changes the order for the next game. It isn't stored. */
  question_dragged({ previousIndex, currentIndex }: { previousIndex: number; currentIndex: number }) {
    if (!this.questionsBank) return;
    const questions = [...this.questionsBank];
    moveItemInArray(questions, previousIndex, currentIndex);
    this.questionsBank = questions;
  }

  /** Opens a question in the form, as it was left or as it is stored. */
  #open(updated: TriviaQuestion | null) {
    const draft = this.#panel.questionDrafts.find((each) => each.updated?.questionId === updated?.questionId);
    this.QuestionForm.reset(draft?.written ?? (updated && formValueOf(updated)) ?? undefined, { emitEvent: false });
    if (draft) this.QuestionForm.markAsDirty();
    this.#media.slots = draft?.media ?? slotsOf(updated);
    const isUsed = (letter: "C" | "D") =>
      !!this.QuestionForm.value[`option${letter}`] || this.#media.has(pictureOf(letter));
    const hasMoreOptions = isUsed("C") || isUsed("D");
    const fresh = { submitted: false, questionSaveError: "", startTimeErrorMessage: "" };
    Object.assign(this, { updated, hasMoreOptions, ...fresh });
    this.#lookAtPictures();
    this.#media.videoLength = 0; // until the new one's is known
    this.#making = this.#remote.newQuestion();
  }

  #openLastDraft() {
    this.#open(this.#panel.questionDrafts.at(-1)?.updated ?? null);
  }

  #forgetDraft(question: TriviaQuestion | null) {
    const { questionDrafts } = this.#panel;
    this.#panel.questionDrafts = questionDrafts.filter((each) => each.updated?.questionId !== question?.questionId);
  }

  /** Forgets everything, as this is another event. */
  #startOver() {
    this.#panel.questionDrafts = [];
    this.#open(null);
    this.questionsBank = null;
    this.selectedIndex = 0;
  }

  /** Whether the question has all that it needs, even if something else in it is refused. */
  get #isComplete() {
    const { questionText, optionA, optionB } = this.QuestionForm.controls;
    const { correctOption, ...options } = this.QuestionForm.getRawValue();
    const isAnswered = correctOption !== "" && options[`option${correctOption}`].trim() !== "";
    return this.QuestionForm.dirty && [questionText, optionA, optionB].every(({ valid }) => valid) && isAnswered;
  }

  /** Requires text for an option with a picture, as players only get options with text. */
  #wordsBesidePicture(letter: "C" | "D", { value }: AbstractControl<string>) {
    return value.trim() || !this.#media.has(pictureOf(letter)) ? null : { pictureAlone: true };
  }

  #lookAtPictures() {
    const { optionC, optionD } = this.QuestionForm.controls;
    for (const option of [optionC, optionD]) option.updateValueAndValidity({ emitEvent: false });
  }

  /** The question in the form. Null if something is missing, which is then marked. */
  #written() {
    this.submitted = true;
    const written = this.QuestionForm.getRawValue();
    const { questionText, optionA, optionB, optionC, optionD, correctOption, time } = written;
    const clip = this.#clip(written);
    if (this.QuestionForm.invalid || this.isSaving || this.#media.problems.length || !clip) return null;
    const options = { A: optionA, B: optionB, C: optionC, D: optionD };
    if (!correctOption) return null;
    if ((correctOption === "C" || correctOption === "D") && !options[correctOption].trim()) {
      this.#toasts.toast(triviaMessages[`Option ${correctOption}`], ToastKind.Danger);
      return null;
    }
    return {
      questionText: tidied(questionText),
      optionA: tidied(optionA),
      optionB: tidied(optionB),
      optionC: tidied(optionC),
      optionD: tidied(optionD),
      correctOption,
      time: Number(time),
      questionVideoMediaType: this.#media.videoTypeOf(this.updated),
      ...clip,
    };
  }

  /** Both ends of the chosen part, or none. Null if it can't be shown, and says why. */
  #clip({ startTimeDuration: from, endTimeDuration: to }: { startTimeDuration: string; endTimeDuration: string }) {
    const isChosen = this.#media.hasVideo && from && to;
    this.startTimeErrorMessage = isChosen ? clipProblem(from, to, this.#media.videoLength || Infinity) : "";
    if (this.startTimeErrorMessage) return null;
    return { startTimeDuration: isChosen ? from : null, endTimeDuration: isChosen ? to : null };
  }

  /** Saves the question. The form stays filled until everything is stored, also the pictures. */
  async #save(store: () => Promise<{ questionBank: TriviaQuestion }>, told: string) {
    const isNew = !this.updated;
    this.isSaving = true;
    this.questionSaveError = "";
    try {
      const { questionBank } = await store();
      this.#forgetDraft(this.updated);
      this.updated = questionBank; // what can't be sent now is a change of it
      this.mediaChanged();
      await this.#media.send(questionBank.questionId);
      this.#toasts.toast(told, ToastKind.Success);
      this.questionformreset();
      if (isNew) this.selectedIndex = 0;
    } catch (error) {
      const otherwise = "We are unable to save this question. Can you Please try again.";
      this.questionSaveError = reasonOf(error, otherwise);
    } finally {
      this.isSaving = false;
    }
    await this.getAllQuestion();
    return !this.questionSaveError;
  }

  /** Deletes questions, and resolves with their ids. Anything else that is being written stays. */
  async #delete(remove: () => Promise<string[]>) {
    try {
      const deleted = await remove();
      const isLeft = ({ updated }: Pick<QuestionDraft, "updated">) => !deleted.includes(updated?.questionId ?? "");
      this.#panel.questionDrafts = this.#panel.questionDrafts.filter(isLeft);
      if (!isLeft(this)) this.questionformreset();
    } catch (error) {
      this.#toasts.toast(reasonOf(error, "This could not be deleted. Please try again."), ToastKind.Danger);
    }
    await this.getAllQuestion();
  }

  async #deleteRest(questionId: string) {
    await this.#remote.deleteQuestionById(questionId).catch(this.#room.handleError);
  }

  #confirms(status: keyof typeof triviaQuestions) {
    return saysYes<TriviaDialogData>(this.#dialog, TriviaDialogComponent, { status });
  }
}
