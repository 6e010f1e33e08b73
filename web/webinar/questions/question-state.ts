import { inject, Service } from "@angular/core";
import type { WebinarQaItem, WebinarQaSettings } from "../../../protocol/room/questions.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { emptyLists, type QuestionLists } from "./question-lists.ts";

export type HostTab = "unansweredQuestion" | "answeredQuestion" | "dismissedQuestion" | "privateQuestion";
export type AttendeeTab = "openQuestion" | "myQuestion";

/** What I write and have open. I write one answer or comment at a time, which follows its question from tab to tab. */
class QuestionDrafts {
  Webi_showHostPanel: HostTab = "unansweredQuestion";
  Webi_showAttendeesPanel: AttendeeTab = "openQuestion";

  typeYourQuestion = "";
  isQuestionPrivately = false;
  isQuestionAnonymous = false;

  selectedQuestionTypeAnswerId: string | null = null;
  typeYourAnswer = "";
  /** Whether the box asks if the typed answer is to go. */
  isAnswerConfirm = false;
  selectedQuestionAnswerLiveId: string | null = null;

  selectedQuestionCommentId: string | null = null;
  typeYourComment = "";
  isCommentConfirm = false;

  /** Whether the answers and comments of each question are unfolded, by its id. */
  expandResponses: Record<string, boolean> = {};
  /** The question on the stage that I have hidden for myself. */
  localDismissedHighlight: string | null = null;
  /** Whether a question of mine was answered while the panel was closed. */
  attendeeSideDot = false;
}

class QuestionFields extends QuestionDrafts implements QuestionLists, WebinarQaSettings {
  unanswredQuestionAndAnswerList = emptyLists.unanswredQuestionAndAnswerList;
  answredQuestionAndAnswerList = emptyLists.answredQuestionAndAnswerList;
  dismissedQuestionAndAnswerList = emptyLists.dismissedQuestionAndAnswerList;
  privateQuestionAndAnswerList = emptyLists.privateQuestionAndAnswerList;
  openQuestionAndAnswerList = emptyLists.openQuestionAndAnswerList;
  myquestionQuestionAndAnswerList = emptyLists.myquestionQuestionAndAnswerList;
  /** The ids of the questions I voted for. The room tells only how many did. */
  votedQuestions = new Set<string>();
  /** The question on everybody's stage. */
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

  /** Opens or closes the panel. With a new answer it opens on my questions. */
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

  /** What a reload keeps. */
  get questionDrafts(): Partial<QuestionDrafts> {
    const names = Object.keys(new QuestionDrafts()) as (keyof QuestionDrafts)[];
    return Object.fromEntries(names.map((name) => [name, this[name]]));
  }

  forgetQuestions() {
    Object.assign(this, new QuestionFields());
  }
}
