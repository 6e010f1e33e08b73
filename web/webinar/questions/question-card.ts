/*
 * Shows one question from its item and the state shared through QuestionActions. Whether it is
 * highlighted, being answered live or unfolded is looked up there by the question's id and not
 * kept in the card, so a card drawn anew in another tab shows the same. The getters work this out
 * on each read, so there is no copy to keep in step.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenu, MatMenuItem, MatMenuTrigger } from "@angular/material/menu";
import type { WebinarQaItem } from "../../../protocol/room/questions.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { Avatar } from "../../core/look/avatar.ts";
import { QuestionActions } from "./question-actions.ts";
import { webinarTypeanswerResponses, webinarUpvoteCount, webinarUpvoteSelection } from "./question-lists.ts";
import type { AttendeeTab, HostTab } from "./question-state.ts";
import { ReplyBox } from "./reply-box.ts";

/** One question with its votes, answers and comments. What can be done with it depends on its tab. */
@Component({
  selector: "question-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Avatar, MatButton, MatDivider, MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, ReplyBox],
  templateUrl: "./question-card.html",
  styleUrl: "./question-card.css",
  host: { "[class.active]": "state.answersAudience && isHighlighted" },
})
export class QuestionCard {
  readonly actions = inject(QuestionActions);
  readonly state = this.actions.webinarService;
  /**
   * A template reaches only members of its component, so these imported functions are made fields.
   */
  readonly webinarUpvoteCount = webinarUpvoteCount;
  readonly webinarUpvoteSelection = webinarUpvoteSelection;
  readonly webinarTypeanswerResponses = webinarTypeanswerResponses;

  @Input({ required: true }) item!: WebinarQaItem;
  @Input({ required: true }) tab!: HostTab | AttendeeTab;

  get myId() {
    return this.actions.roomClient._peerId;
  }

  get asker() {
    const { isAnonymous, peerName } = this.item.question;
    return isAnonymous ? "Anonymous Attendee" : peerName;
  }

  /**
   * Compares ids, as the highlighted question and the item may be separate objects for the same
   * question.
   */
  get isHighlighted() {
    return this.state.highlightedQuestionAndAnswer?.id === this.item.id;
  }

  get isAnsweringLive() {
    return this.state.answersAudience && this.state.selectedQuestionAnswerLiveId === this.item.id;
  }

  /**
   * A question that was never unfolded has no entry, and undefined counts as folded. The first
   * press therefore stores true.
   */
  get isExpanded() {
    return this.state.expandResponses[this.item.id] === true;
  }

  expandResponses() {
    this.state.expandResponses[this.item.id] = !this.isExpanded;
  }

  /**
   * Brings answers and comments into one shape with a common text, so that one loop can draw both.
   * Empty groups are left out: two answers and no comments give just the "Answers" group, and
   * neither gives an empty array. Each read builds new objects, so their identity can't be relied
   * on.
   */
  get responses() {
    const { answers, comments } = this.item;
    return [
      { title: "Answers", list: answers.map((answer) => ({ ...answer, text: answer.answerText })) },
      { title: "Comments", list: comments.map((comment) => ({ ...comment, text: comment.commentText })) },
    ].filter(({ list }) => list.length);
  }

  timeOf = ({ time }: { time: number }) => formatInstant(time, "h:mm a");
}
