/*
 * Shows the questions in tabs, with one set of tabs for those who answer and another for the
 * audience, and describes the settings a host can change. The tables at the top tie each tab to a
 * list in the shared state, and each setting to its flag there. The getters join them with the
 * current state on every read. The selected tab is kept in that state too, so it outlives the
 * panel and other code can choose it before the panel opens.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import { MatTabLink, MatTabNav, MatTabNavPanel } from "@angular/material/tabs";
import type { WebinarQaSettings } from "../../../protocol/room/questions.ts";
import { SidePanel } from "../../room/client/side-panel.ts";
import { atOnce, ListEnd } from "../../core/list-end.ts";
import { Named } from "../../core/look/named.ts";
import { AskBox } from "./ask-box.ts";
import { QuestionActions, type QaSetting } from "./question-actions.ts";
import { QuestionCard } from "./question-card.ts";
import type { QuestionLists } from "./question-lists.ts";
import type { AttendeeTab, HostTab } from "./question-state.ts";

/**
 * The type parameter keeps the names of one role out of the other's table. The list is given as a
 * key, so that each read gets the array the state holds at that moment.
 */
interface Tab<Name> {
  name: Name;
  caption: string;
  list: keyof QuestionLists;
}
/**
 * As listsFor fills them, a private question stands under "Private" only until it is answered and
 * then moves to "Answered". A dismissed one is found under "Dismissed" alone.
 */
const hostTabs: Tab<HostTab>[] = [
  { name: "unansweredQuestion", caption: "Open", list: "unanswredQuestionAndAnswerList" },
  { name: "answeredQuestion", caption: "Answered", list: "answredQuestionAndAnswerList" },
  { name: "dismissedQuestion", caption: "Dismissed", list: "dismissedQuestionAndAnswerList" },
  { name: "privateQuestion", caption: "Private", list: "privateQuestionAndAnswerList" },
];
/**
 * "My questions" also holds my dismissed ones, which "All questions" leaves out.
 */
const attendeeTabs: Tab<AttendeeTab>[] = [
  { name: "openQuestion", caption: "All questions", list: "openQuestionAndAnswerList" },
  { name: "myQuestion", caption: "My questions", list: "myquestionQuestionAndAnswerList" },
];

interface SettingRow {
  /**
   * What questionandAnsweredSettings is called with, while the flag is what the state shows for
   * it. The two are spelled differently, so neither can be derived from the other.
   */
  name: QaSetting;
  caption: string;
  flag: keyof WebinarQaSettings;
  /** Whether the setting is one of two that exclude each other. */
  isChoice?: boolean;
  /** Whether the setting can be changed only while all questions are shown. */
  isForAll?: boolean;
  heading?: string;
}
/**
 * The last two rows depend on "All questions": choosing "Answered questions only" turns both off,
 * and changing either of them turns the view of all questions on as well.
 */
const settingRows: SettingRow[] = [
  { name: "annonymousQuestion", caption: "Allow anonymous questions", flag: "displayQuestionAnonymous" },
  {
    name: "answredQuestion",
    caption: "Answered questions only",
    flag: "displayAnswredQuestion",
    isChoice: true,
    heading: "Allow attendees to view",
  },
  { name: "allQuestion", caption: "All questions", flag: "displayAllQuestion", isChoice: true },
  { name: "allQuestionRaisedhand", caption: "Attendees can upvote", flag: "displayupVotes", isForAll: true },
  { name: "allQuestionComments", caption: "Attendees can comment", flag: "displayComments", isForAll: true },
];

/** A webinar's questions beside the stage, for those who ask and those who answer. */
@Component({
  selector: "questions-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AskBox,
    ListEnd,
    MatIcon,
    MatIconButton,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatTabLink,
    MatTabNav,
    MatTabNavPanel,
    Named,
    QuestionCard,
  ],
  templateUrl: "./questions-panel.html",
  styleUrl: "./questions-panel.css",
  host: { class: "panel", role: "complementary", "aria-label": "Questions", "[class.covers]": "sidePanel.covers" },
})
export class QuestionsPanel {
  readonly actions = inject(QuestionActions);
  readonly state = this.actions.webinarService;
  readonly sidePanel = inject(SidePanel);
  readonly settingRows = settingRows;
  drawn = atOnce;

  /**
   * The audience's first tab is named after what it holds: while displayAllQuestion is off, its
   * list has only answered questions, so the captions are "Answered" and "My questions". The
   * copies leave the tables above as they are.
   */
  get tabs() {
    const { answersAudience, displayAllQuestion } = this.state;
    return (answersAudience ? hostTabs : attendeeTabs).map((tab) => ({
      ...tab,
      caption: tab.name === "openQuestion" && !displayAllQuestion ? "Answered" : tab.caption,
      list: this.state[tab.list],
    }));
  }

  /**
   * Role and table are both picked by answersAudience, so the name is found among the tabs, which
   * the cast relies on. A name added to HostTab or AttendeeTab needs a row in its table, or this
   * gives undefined.
   */
  get shown() {
    const { Webi_showHostPanel, Webi_showAttendeesPanel } = this.state;
    const name = this.state.answersAudience ? Webi_showHostPanel : Webi_showAttendeesPanel;
    return this.tabs.find((tab) => tab.name === name) as (typeof this.tabs)[number];
  }

  /**
   * Each role has its own field, so a change of role finds a valid tab. The two names spelled out
   * here also narrow the type for the other branch.
   */
  select(name: HostTab | AttendeeTab) {
    if (name === "openQuestion" || name === "myQuestion") this.state.Webi_showAttendeesPanel = name;
    else this.state.Webi_showHostPanel = name;
  }

  /**
   * Gives the icon's name. The two choices that exclude each other look like radio buttons, the
   * others like check boxes.
   */
  signOf({ isChoice, flag }: SettingRow) {
    const isOn = this.state[flag];
    if (isChoice) return isOn ? "radio_button_checked" : "radio_button_unchecked";
    return isOn ? "check_box" : "check_box_outline_blank";
  }
}
