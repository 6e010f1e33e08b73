/*
 * Holds the room's questions in two raw lists, one that is shared and one of my own, and derives
 * from them what the screens read in QuestionState. Snapshots, notifications and the reply to my
 * vote change the raw lists or the settings, and each then calls #show, which merges the lists,
 * sorts the items into the lists on display and hands them to the notices. The other requests only
 * ask the room, so their effect shows here once the room sends news of it.
 */
import { inject, Service } from "@angular/core";
import { answersQuestions, type WebinarQaItem, type WebinarQaSettings } from "../../../protocol/room/questions.ts";
import { follow } from "../../../protocol/room/news.ts";
import type { NotificationHandlers, RequestArguments, RoomSnapshot } from "../../../protocol/room/room.ts";
import { addLoss } from "../../core/losses.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";
import { listsFor, withMine } from "./question-lists.ts";
import { QuestionNotices } from "./question-notices.ts";
import { QuestionState } from "./question-state.ts";

/**
 * What outlives forget: text that is typed and not yet sent.
 */
interface Kept {
  questionDrafts: QuestionState["questionDrafts"];
}

/** Sends and receives a webinar's questions. The operations reject if the room refuses. */
@Service()
export class QuestionsTopic implements Topic<Kept> {
  readonly #session = inject(RoomSession);
  readonly #socket = inject(RoomSocket);
  readonly #questions = inject(QuestionState);
  readonly #notices = inject(QuestionNotices);
  #shared: WebinarQaItem[] = [];
  #mine: WebinarQaItem[] = [];

  constructor() {
    // A function, because the list is still empty at construction and has to be looked at when
    // somebody is about to end the webinar.
    const isAsked = () => this.#shared.length > 0;
    addLoss({ text: () => (isAsked() ? "The questions and their answers will be deleted." : null), asks: ["end"] });
  }

  readonly notifications = {
    submitQuestionAttendeesChanged: ({ allQuestionAndAnswerList }) => {
      this.#shared = allQuestionAndAnswerList;
      this.#show();
    },
    questionsChanged: (news) => {
      // This news holds changes, items to set and ids that are gone, so it builds on the present
      // list, whereas the handler above replaces the list whole.
      this.#shared = follow(this.#shared, news);
      this.#show();
    },
    myQuestionsChanged: ({ allQuestionAndAnswerList }) => {
      this.#mine = allQuestionAndAnswerList;
      this.#show();
    },
    questionandAnsweredSettings: ({ hostSettingsPanel }) => {
      // The lists depend on these settings, so they are derived again.
      Object.assign(this.#questions, hostSettingsPanel);
      this.#show();
    },
  } satisfies NotificationHandlers;

  applySnapshot(snapshot: RoomSnapshot) {
    this.#shared = snapshot.allQuestionAndAnswerList ?? [];
    this.#mine = snapshot.myQuestionAndAnswerList ?? [];
    // Without votes in the snapshot this is an empty set, so votes from an earlier stay don't
    // linger.
    this.#questions.votedQuestions = new Set(snapshot.votedQuestions);
    Object.assign(this.#questions, snapshot.hostSettingsPanel);
    this.#show();
  }

  /** Called only on leaving, so a lost connection closes nothing. */
  forget() {
    this.#shared = this.#mine = [];
    this.#notices.forget();
    this.#questions.forgetQuestions();
  }

  keep(): Kept {
    return { questionDrafts: this.#questions.questionDrafts };
  }

  restore({ questionDrafts }: Partial<Kept>) {
    // Copies the drafts' fields one by one onto the state. Without drafts it changes nothing.
    Object.assign(this.#questions, questionDrafts);
  }

  async submitQuestionAttendees(question: { questionText: string; isprivately: boolean; isAnonymous: boolean }) {
    await this.#socket.request("submitQuestionAttendees", {
      questionAndAnswer: { question },
      qaAction: "askQuestion",
    });
  }

  async submitAnswerAttendees(...[sent]: RequestArguments<"submitAnswerAttendees">) {
    await this.#socket.request("submitAnswerAttendees", sent);
  }

  /** Gives my vote or takes it back. It shows here at once, and everywhere within a second. */
  async upVoteWebinarQuestion(questionId: string) {
    const { _peerId: peerId } = this.#session;
    const { upVote, isMine } = await this.#socket.request("upVoteQuestion", { peerId, questionId });
    // The room decides whether the vote now counts as mine. With { upVote: 2, isMine: true } the
    // id joins the set and the question shows 2 votes.
    if (isMine) this.#questions.votedQuestions.add(questionId);
    else this.#questions.votedQuestions.delete(questionId);
    const counted = (item: WebinarQaItem) => (item.id === questionId ? { ...item, upVote } : item);
    this.#shared = this.#shared.map(counted);
    this.#mine = this.#mine.map(counted);
    this.#show();
  }

  async questionandAnsweredSettings(hostSettingsPanel: WebinarQaSettings) {
    await this.#socket.request("questionandAnsweredSettings", { hostSettingsPanel });
  }

  async manageQuestionHighlighted(questionId: string, highlighted: boolean) {
    await this.#socket.request("manageQuestionHighlighted", { questionId, highlighted });
  }

  #show() {
    const { ME_me } = this.#session;
    if (!ME_me) return;
    const me = { id: ME_me.id, answers: answersQuestions(ME_me) };
    const items = withMine(this.#shared, this.#mine);
    Object.assign(this.#questions, listsFor(me, items, this.#questions));
    this.#questions.highlightedQuestionAndAnswer = items.find(({ question }) => question.isHighlighted) ?? null;
    this.#notices.follow(items, me);
  }
}
