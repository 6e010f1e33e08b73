import { inject, Service } from "@angular/core";
import type { WebinarQaItem, WebinarQaSettings } from "../../../protocol/room/questions.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { emptyLists, type QuestionLists } from "./question-lists.ts";

export type HostTab = "unansweredQuestion" | "answeredQuestion" | "dismissedQuestion" | "privateQuestion";
export type AttendeeTab = "openQuestion" | "myQuestion";

/** What I write and open. Of answers and comments one is written at a time: it follows its question from tab to tab. */
class QuestionDrafts {
  Webi_showHostPanel: HostTab = "unansweredQuestion";
  Webi_showAttendeesPanel: AttendeeTab = "openQuestion";

  typeYourQuestion = "";
  isQuestionPrivately = false;
  isQuestionAnonymous = false;

  selectedQuestionTypeAnswerId: string | null = null;
  typeYourAnswer = "";
  /** Asks whether the typed answer is to go. */
  isAnswerConfirm = false;
  selectedQuestionAnswerLiveId: string | null = null;

  selectedQuestionCommentId: string | null = null;
  typeYourComment = "";
  isCommentConfirm = false;

  /** By question: its answers and comments are unfolded. */
  expandResponses: Record<string, boolean> = {};
  /** The question on the stage that I have hidden for myself. */
  localDismissedHighlight: string | null = null;
  /** A question of mine was answered while the panel was closed. */
  attendeeSideDot = false;
}

class QuestionFields extends QuestionDrafts implements QuestionLists, WebinarQaSettings {
  unanswredQuestionAndAnswerList = emptyLists.unanswredQuestionAndAnswerList;
  answredQuestionAndAnswerList = emptyLists.answredQuestionAndAnswerList;
  dismissedQuestionAndAnswerList = emptyLists.dismissedQuestionAndAnswerList;
  privateQuestionAndAnswerList = emptyLists.privateQuestionAndAnswerList;
  openQuestionAndAnswerList = emptyLists.openQuestionAndAnswerList;
  myquestionQuestionAndAnswerList = emptyLists.myquestionQuestionAndAnswerList;
  /** The ids of those that I voted for: the room tells how many did, and nobody who. */
  votedQuestions = new Set<string>();
  /** The one on everybody's stage. */
  highlightedQuestionAndAnswer: WebinarQaItem | null = null;

  displayAnswredQuestion = false;
  displayAllQuestion = false;
  displayComments = false;
  displayupVotes = false;
  displayQuestionAnonymous = false;
}

/** A webinar's questions as this page shows them. */
@Service()
export class QuestionState extends QuestionFields {
  readonly #panel = inject(SidePanel);

  get isQuestionandAnswerPanel() {
    return this.#panel.shown === "questions";
  }

  /** Opened for the news, it shows them. */
  toggleWebinarQuestionPanel() {
    if (this.isQuestionandAnswerPanel) this.#panel.close("questions");
    else this.openQuestions("unansweredQuestion", this.attendeeSideDot ? "myQuestion" : "openQuestion");
  }

  openQuestions(hostTab: HostTab, attendeeTab: AttendeeTab) {
    this.Webi_showHostPanel = hostTab;
    this.Webi_showAttendeesPanel = attendeeTab;
    this.attendeeSideDot = false;
    this.#panel.show("questions");
  }

  /** What a reload takes along. */
  get questionDrafts(): Partial<QuestionDrafts> {
    const names = Object.keys(new QuestionDrafts()) as (keyof QuestionDrafts)[];
    return Object.fromEntries(names.map((name) => [name, this[name]]));
  }

  forgetQuestions() {
    Object.assign(this, new QuestionFields());
  }
}
