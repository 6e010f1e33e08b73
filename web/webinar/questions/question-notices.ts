/*
 * Finds news by comparing each list of questions with the one before, of which it keeps only the
 * ids and the number of answers. Those who answer hear of new questions, those who asked hear of
 * new answers, and both get a sound, a toast and an entry in the history that open the right tab.
 * The memory lasts until forget is called, which is how news from a time without connection is
 * still noticed.
 */
import { inject, Service } from "@angular/core";
import { timesAnswered, type WebinarQaItem } from "../../../protocol/room/questions.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import type { NotificationType } from "../../core/toasts/notification-item.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Notices } from "../../room/client/notices.ts";
import { QuestionState } from "./question-state.ts";

const longestExcerpt = 50;

/** Tells those who answer of new questions, and those who asked of answers, also after a lost connection. */
@Service()
export class QuestionNotices {
  readonly #questions = inject(QuestionState);
  readonly #notices = inject(Notices);
  readonly #toast = inject(ToastService);
  /** How often each question was answered in the last list. */
  #known: { answers: boolean; items: Map<string, number> } | null = null;

  follow(items: readonly WebinarQaItem[], me: { id: string; answers: boolean }) {
    const before = this.#known;
    // Replaced before any return below, so that every list becomes the base for the next one and
    // nothing is told twice.
    this.#known = { answers: me.answers, items: new Map(items.map((item) => [item.id, timesAnswered(item)])) };
    // Without an earlier list the left side is undefined and this returns too. A change of role
    // also starts afresh, as the other role was told of other things.
    if (before?.answers !== me.answers) return; // what was there already isn't news
    if (me.answers) {
      // A question that arrives with an answer already needs nobody's attention.
      const asked = items.filter((item) => !before.items.has(item.id) && !timesAnswered(item));
      // At most one notice of each sort per list: five new public questions and two private ones
      // give two notices, not seven. The first match is the newest only if the items come newest
      // first.
      for (const isprivately of [false, true]) {
        const newest = asked.find(({ question }) => question.isprivately === isprivately);
        if (newest) this.#tellOfQuestion(newest);
      }
      return;
    }
    // An unknown question counts as answered 0 times. One that goes from 1 answer to 2 is told
    // again.
    for (const item of items)
      if (item.question.peerId === me.id && timesAnswered(item) > (before.items.get(item.id) ?? 0))
        this.#tellOfAnswer(item);
    // On phones, where the questions aren't beside the stage, the bell lists what others ask.
    const isNews = ({ id, question }: WebinarQaItem) => !before.items.has(id) && question.peerId !== me.id;
    // This list comes from the state and not from the items passed in, so the state must be filled
    // before follow is called. A question missed here is known by the next call and won't be told
    // later.
    const newest = isMobileWebBrowser && this.#questions.openQuestionAndAnswerList.find(isNews);
    if (newest) this.#toast.pushToHistory(...this.#entryOf(newest));
  }

  /**
   * The next list is then taken as the base and tells nothing.
   */
  forget() {
    this.#known = null;
  }

  #tellOfQuestion(item: WebinarQaItem) {
    const [text, , kind, open] = this.#entryOf(item);
    this.#tell(text, text, kind, open);
  }

  /**
   * The order is that of pushToHistory's parameters, into which follow spreads this. Names are
   * escaped because the text is markup.
   */
  #entryOf({ question: { isAnonymous, peerName, isprivately } }: WebinarQaItem) {
    const name = `<b>${escapeMarkup(isAnonymous ? "Anonymous" : peerName)}</b>`;
    const text = isprivately ? `Private question from ${name}` : `New question from ${name}`;
    const kind: NotificationType = isprivately ? "qa_question_private" : "qa_question_public";
    const open = () =>
      this.#questions.openQuestions(isprivately ? "privateQuestion" : "unansweredQuestion", "openQuestion");
    return [text, "green", kind, open] as const;
  }

  #tellOfAnswer({ id, question: { questionText } }: WebinarQaItem) {
    // Spreading splits by code points, so the cut can't halve an emoji's surrogate pair. 50 of
    // them stay whole, while 51 become the first 50 and "…". Escaping comes after the cut, which
    // could otherwise split an entity.
    const letters = [...questionText];
    const excerpt = letters.length > longestExcerpt ? `${letters.slice(0, longestExcerpt).join("")}…` : questionText;
    const text = `Your question "<b>${escapeMarkup(excerpt)}</b>" has been answered`;
    if (!this.#questions.isQuestionandAnswerPanel) this.#questions.attendeeSideDot = true;
    this.#tell(`${text}!`, `${text}.`, "qa_answer", () => {
      this.#questions.openQuestions("unansweredQuestion", "myQuestion");
      this.#questions.expandResponses[id] = true;
    });
  }

  #tell(toast: string, entry: string, kind: NotificationType, open: () => void) {
    this.#notices.playNotificationAudio();
    this.#toast.toast(toast, ToastKind.Success, 15_000, open);
    this.#toast.pushToHistory(entry, "green", kind, open);
  }
}
