/*
 * Draws questions from the platform's bank, imports them into the event as "random" questions and
 * tells the room their ids. The set lives in TriviaPanelState as drawnSet, which decides whether
 * the host sees the set-up or the list of questions. Work that changes the set runs through
 * HostSteps, and the code goes on according to its outcome. A new draw, a replaced question and
 * giving up each end by sending the room a new list of ids.
 */
import { inject, Service } from "@angular/core";
import { moveItemInArray } from "@angular/cdk/drag-drop";
import { MatDialog } from "@angular/material/dialog";
import type { DrawnQuestion } from "../../../protocol/rest/random-trivia-calls.ts";
import type { TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { openConfirm } from "../../core/dialogs/asks.ts";
import type { ConfirmData } from "../../core/dialogs/confirm.ts";
import { answerTo, saysYes } from "../../core/dialogs/says-yes.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { TriviaDialogComponent, type TriviaDialogData } from "../dialogs/trivia-dialog.ts";
import { triviaMessages } from "../dialogs/trivia-texts.ts";
import { HostSteps } from "../game/host-steps.ts";
import { QuestionBankRemote } from "../question-bank-remote.ts";
import { type DrawnSet, type RandomChips, TriviaPanelState } from "../panel/panel-state.ts";
import { RandomChoice } from "./random-choice.ts";

const noMore: ConfirmData = {
  headerMessage: "Alert",
  descriptionMessage: "There is no other question for your choice. This one stays.",
  okayOptionMessage: "Okay, Thank you",
};

/** How a host gets a game with questions that the platform draws. */
@Service()
export class RandomSets {
  readonly #room = inject(RoomClient);
  readonly #panel = inject(TriviaPanelState);
  readonly #remote = inject(QuestionBankRemote);
  readonly #steps = inject(HostSteps);
  readonly #dialog = inject(MatDialog);
  readonly #toasts = inject(ToastService);
  #choice: RandomChoice | undefined;

  /** The choice of the host, in the set-up. */
  get choice() {
    // Made on first use, since creating it already starts loading the categories.
    return (this.#choice ??= new RandomChoice(this.#remote));
  }

  get isBusy() {
    return this.#steps.isBusy;
  }

  /** Opens the set-up, or the questions that were already drawn. */
  playVimoriaPanel() {
    this.#panel.TS_PlayVimoriaPanel = true;
    if (this.#panel.drawnSet) this.#panel.TS_showpanel = "playvimoriamyquestionpanel";
    else this.#openSetUp();
  }

  async playVimoria() {
    const isDrawn = await this.draw(this.choice);
    // If the host has gone to another panel during the draw, that panel stays.
    if (isDrawn && this.#panel.TS_showpanel === "plalyvimoriapanel")
      this.#panel.TS_showpanel = "playvimoriamyquestionpanel";
  }

  /** Draws new questions in place of the old ones. False if there are none, which it says. */
  async draw(choice: RandomChoice) {
    const { chips, ids } = choice;
    const [numberOfQuestion = 0] = chips.selectedNoOfQuestionAboutChips;
    // Checked on the ids, so a chosen name whose category hasn't loaded counts as no choice.
    if (!ids.categoryId.length) {
      choice.questionCategoryErrorMessage = "Please Select the Categories of Questions";
      return false;
    }
    // Turns true after the new set has been shared, so a draw that finds nothing or breaks off
    // earlier gives false.
    let isDrawn = false;
    await this.#steps.take(async () => {
      const drawn = await this.#drawn(ids, numberOfQuestion);
      choice.questionSubCategoryErrorMessage = drawn.length ? "" : "There are no questions for this choice.";
      // Leaves before anything is replaced, so an earlier set stays as it was.
      if (!drawn.length) return;
      // Read before the import, which adds questions of the same type to the same event. Read
      // later, the list could include the new ones, and the loop below would delete them.
      const { questionBank: before } = await this.#remote.getquestionbytriviatype(this.#eventNumber, "random");
      const randomQuestionsBank = await this.#import(drawn, chips);
      // The chips are copied, so that later clicks in the set-up don't alter what this set was
      // drawn with.
      await this.#share({ ...ids, chips: structuredClone(chips), randomQuestionsBank });
      // The old questions go last, once the room has the new ids. Nothing waits for this, and a
      // failure is reported without undoing the draw.
      for (const { questionId } of before)
        void this.#remote.deleteQuestionById(questionId).catch(this.#room.handleError);
      isDrawn = true;
      // For example, 10 were asked for and 7 came back.
      if (drawn.length < numberOfQuestion) this.#toasts.toast(triviaMessages.Fewer, ToastKind.Info);
    });
    return isDrawn;
  }

  dropRandomQuestion({ previousIndex, currentIndex }: { previousIndex: number; currentIndex: number }) {
    const { drawnSet } = this.#panel;
    if (drawnSet) moveItemInArray(drawnSet.randomQuestionsBank, previousIndex, currentIndex);
  }

  /** Removes a question, and draws another one for it. */
  async deleteRandomQuestion(question: TriviaQuestion) {
    await this.#steps.take(async () => {
      const { drawnSet } = this.#panel;
      if (!drawnSet) return;
      // Passing the present questions keeps the new one from repeating any of them, including the
      // one to be removed.
      const drawn = await this.#drawn(drawnSet, 1, drawnSet.randomQuestionsBank);
      if (!drawn.length) {
        openConfirm(this.#dialog, noMore);
        return;
      }
      // The replacement is imported before the old question is removed, so if the import fails the
      // set is unchanged.
      const imported = await this.#import(drawn, drawnSet.chips);
      await this.#remote.adddeletequestionbank(question);
      // The new question takes the old one's place in the order. The match is by object, so
      // `question` must come from this set and not be a copy.
      const randomQuestionsBank = drawnSet.randomQuestionsBank.flatMap((each) => (each === question ? imported : each));
      await this.#share({ ...drawnSet, randomQuestionsBank });
    });
  }

  async backPanelfromVimoriaMyQuestion() {
    const data: TriviaDialogData = { status: "Play Vimoria Question" };
    const answer = await answerTo(this.#dialog, TriviaDialogComponent, data);
    const { drawnSet } = this.#panel;
    // A "no" gives up the set and opens a set-up with the usual chips. A "yes" saves the questions
    // and opens one with the chips of the set, which is kept. Any other answer changes nothing.
    if (answer === "no" && (await this.#steps.take(() => this.#giveUp()))) this.#openSetUp();
    if (answer !== "yes" || !drawnSet) return;
    const save = () => Promise.all(drawnSet.randomQuestionsBank.map((each) => this.#remote.editquestion(each)));
    if (await this.#steps.take(save)) this.#openSetUp(drawnSet.chips);
  }

  async cancelTrivia() {
    const data: TriviaDialogData = { status: "Cancel Trivia" };
    if (!(await saysYes(this.#dialog, TriviaDialogComponent, data))) return;
    if (!(await this.#steps.take(() => this.#giveUp()))) return;
    this.#panel.TS_showpanel = "triviamainpanel";
    this.#panel.TS_triviaHostPanel = false;
  }

  get #eventNumber() {
    return this.#room._roomId ?? "";
  }

  #openSetUp(chips?: RandomChips) {
    // Without chips the new choice starts from the usual ones. Either way it loads the categories
    // afresh.
    this.#choice = new RandomChoice(this.#remote, chips);
    this.#panel.TS_showpanel = "plalyvimoriapanel";
  }

  /** Draws questions, but none that the host has removed, and none of `besides`. */
  async #drawn(
    { categoryId, subCategoryID }: Pick<DrawnSet, "categoryId" | "subCategoryID">,
    numberOfQuestion: number,
    besides: readonly TriviaQuestion[] = [],
  ) {
    // Asked anew for each draw, so that questions removed since the last one are excluded too.
    // Those without a questionDBId can't be excluded and are skipped.
    const { randomquestiontempdelete } = await this.#remote.getdeletequestionbank(this.#eventNumber);
    const { triviaQuestionDB } = await this.#remote.setRandomQuestionBank({
      numberOfQuestion,
      triviaCategory: categoryId,
      triviaSubcategory: subCategoryID,
      randomDeleteQuestionArray: [...randomquestiontempdelete, ...besides].flatMap((each) => each.questionDBId ?? []),
    });
    return triviaQuestionDB;
  }

  async #import(
    drawn: readonly DrawnQuestion[],
    { selectedDurationOfQuestionAboutChips: [duration = ""] }: RandomChips,
  ) {
    // parseInt reads the number at the start of the chip, so "30 Sec" gives 30 and a time of
    // 30000. All questions of one import get the same time.
    const place = { eventId: this.#eventNumber, triviaType: "random", time: parseInt(duration) * 1000 } as const;
    const { questionBank } = await this.#remote.importrandomquestion(drawn.map((each) => ({ ...each, ...place })));
    return questionBank;
  }

  async #share(drawnSet: DrawnSet) {
    this.#panel.drawnSet = drawnSet;
    await this.#room.playVimoriaQuestionIdArray(drawnSet.randomQuestionsBank.map(({ questionId }) => questionId));
  }

  async #giveUp() {
    // The set is cleared after the room has taken the empty list. If that call fails, the host
    // still has the questions.
    await this.#room.playVimoriaQuestionIdArray([]);
    this.#panel.drawnSet = null;
  }
}
