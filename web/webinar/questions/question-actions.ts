import { inject, Service } from "@angular/core";
import { take } from "rxjs";
import { timesAnswered, type WebinarQaItem } from "../../../protocol/room/questions.ts";
import { isLost, reasonOf } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { putBack } from "../../core/sentence.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import { WebinarService } from "../webinar-service.ts";

/** Answers and comments: where each is kept while it is written, and below which question. */
export const replies = {
  answer: { id: "selectedQuestionTypeAnswerId", text: "typeYourAnswer", isAsking: "isAnswerConfirm" },
  comment: { id: "selectedQuestionCommentId", text: "typeYourComment", isAsking: "isCommentConfirm" },
} as const;
export type ReplyKind = keyof typeof replies;

export type QaSetting =
  "annonymousQuestion" | "answredQuestion" | "allQuestion" | "allQuestionRaisedhand" | "allQuestionComments";

/**
 * Sends what people do with questions. Typed text leaves its box at once. If it is refused, people are told and it
 * comes back, unless its box is below another question by then. What a lost connection kept there, and nobody has changed
 * since, goes out with the next one.
 */
@Service()
export class QuestionActions {
  readonly roomClient = inject(RoomClient);
  readonly webinarService = inject(WebinarService);
  readonly #toast = inject(ToastService);

  async submitQuestionAttendees() {
    const draft = this.webinarService;
    const { typeYourQuestion: typed, Webi_showAttendeesPanel: tab } = draft;
    const questionText = typed.trim();
    if (!questionText) return;
    draft.typeYourQuestion = "";
    const isAnonymous = draft.isQuestionAnonymous && draft.displayQuestionAnonymous;
    const question = { questionText, isprivately: draft.isQuestionPrivately, isAnonymous };
    const again = () => draft.typeYourQuestion === typed && this.submitQuestionAttendees();
    if (!(await this.#send(() => this.roomClient.submitQuestionAttendees(question), again))) {
      draft.typeYourQuestion = putBack(typed, draft.typeYourQuestion);
      return;
    }
    const isSeenByOthers = draft.displayAllQuestion && !question.isprivately;
    if (!isSeenByOthers && draft.Webi_showAttendeesPanel === tab) draft.Webi_showAttendeesPanel = "myQuestion";
  }

  /** Sends the answer, which is private if the question is. */
  async submitTypedAnswer(item: WebinarQaItem) {
    const answerText = this.webinarService.typeYourAnswer.trim();
    const answer = { answerText, isprivately: item.question.isprivately };
    const sent = { qaAction: "TypeAnswer", questionId: item.id, answer, timesAnswered: timesAnswered(item) } as const;
    if (answerText) await this.#reply("answer", () => this.roomClient.submitAnswerAttendees(sent));
  }

  async questionComments({ id: questionId }: WebinarQaItem) {
    const commentText = this.webinarService.typeYourComment.trim();
    const sent = { qaAction: "questionComment", questionId, answer: { commentText } } as const;
    if (commentText) await this.#reply("comment", () => this.roomClient.submitAnswerAttendees(sent));
  }

  /** Opens the box below this question, with what is typed already. */
  write(kind: ReplyKind, questionId: string) {
    this.webinarService[replies[kind].id] = questionId;
  }

  /** Closes the box. Asks first if something is typed. */
  cancel(kind: ReplyKind) {
    const { text, isAsking } = replies[kind];
    if (this.webinarService[text]) this.webinarService[isAsking] = true;
    else this.discard(kind);
  }

  discard(kind: ReplyKind) {
    const { id, text, isAsking } = replies[kind];
    this.webinarService[id] = null;
    this.webinarService[text] = "";
    this.webinarService[isAsking] = false;
  }

  recover(kind: ReplyKind) {
    this.webinarService[replies[kind].isAsking] = false;
  }

  /** Marks a question as answered aloud now. A second press takes it back. */
  questionAnswerLive(questionId: string) {
    const isMeant = this.webinarService.selectedQuestionAnswerLiveId !== questionId;
    this.webinarService.selectedQuestionAnswerLiveId = isMeant ? questionId : null;
  }

  async questionAnswerLiveDone(questionId: string) {
    if (await this.#act("answerLive", questionId)) this.webinarService.selectedQuestionAnswerLiveId = null;
  }

  dismissedQuestion = (questionId: string) => this.#act("dismissQuestion", questionId);
  restoreDismissedQuestion = (questionId: string) => this.#act("restoreQuestion", questionId);
  deleteQuestion = (questionId: string) => this.#act("deleteQuestion", questionId);

  upVoteQuestion = (questionId: string) => this.#send(() => this.roomClient.upVoteWebinarQuestion(questionId));

  /** Puts the question on everybody's stage, or takes it off. */
  questionAnswerHighlighted(questionId: string) {
    const isOn = this.webinarService.highlightedQuestionAndAnswer?.id === questionId;
    return this.#send(() => this.roomClient.manageQuestionHighlighted(questionId, !isOn));
  }

  /** Changes one setting. Votes and comments need the view of all questions, and go off with it. */
  questionandAnsweredSettings(changed: QaSetting) {
    const { displayAnswredQuestion, displayAllQuestion, displayComments, displayupVotes, displayQuestionAnonymous } =
      this.webinarService;
    const now = {
      displayAnswredQuestion,
      displayAllQuestion,
      displayComments,
      displayupVotes,
      displayQuestionAnonymous,
    };
    const all = { displayAnswredQuestion: false, displayAllQuestion: true };
    const changes = {
      annonymousQuestion: { displayQuestionAnonymous: !displayQuestionAnonymous },
      answredQuestion: {
        displayAnswredQuestion: true,
        displayAllQuestion: false,
        displayComments: false,
        displayupVotes: false,
      },
      allQuestion: all,
      allQuestionRaisedhand: { ...all, displayupVotes: !displayupVotes },
      allQuestionComments: { ...all, displayComments: !displayComments },
    };
    return this.#send(() => this.roomClient.questionandAnsweredSettings({ ...now, ...changes[changed] }));
  }

  #act(qaAction: "answerLive" | "dismissQuestion" | "restoreQuestion" | "deleteQuestion", questionId: string) {
    return this.#send(() => this.roomClient.submitAnswerAttendees({ qaAction, questionId }));
  }

  async #reply(kind: ReplyKind, request: () => Promise<unknown>) {
    const { webinarService: draft } = this;
    const { id, text } = replies[kind];
    const { [id]: questionId, [text]: typed } = draft;
    this.discard(kind);
    const again = () => draft[id] === questionId && draft[text] === typed && this.#reply(kind, request);
    if ((await this.#send(request, again)) || (draft[text] && draft[id] !== questionId)) return;
    draft[id] = questionId;
    draft[text] = putBack(typed, draft[text]);
  }

  /** Resolves with whether the room took it. `again` is called after the next entry if the connection was lost. */
  async #send(request: () => Promise<unknown>, again?: () => unknown) {
    try {
      await request();
      return true;
    } catch (error) {
      if (again && isLost(error)) this.roomClient.entered.pipe(take(1)).subscribe(again);
      const waits = again && this.roomClient.status === "reconnecting";
      const reason = waits
        ? "This will be sent when the connection is back."
        : reasonOf(error, "That did not reach the webinar. Try again");
      this.#toast.toast(escapeMarkup(reason), ToastKind.Danger, 5000);
      return false;
    }
  }
}
