/*
 * Draws up to four list items, each under its own condition: polls for panelists, notes away from
 * phones, questions where the webinar has them, attendees unless they are hidden from this person.
 * The component keeps no changing state of its own. Pressed looks, dots and counts are read from
 * the room client, the webinar service and the poll service, and clicks go back to the latter two
 * or to the poll actions. The getters are read again at each check of the view, so they must stay
 * cheap and change nothing.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { isPanelist } from "../../../protocol/room/audience.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { PollActions } from "../../polls/poll-actions.ts";
import { BarButton } from "../../room/control-bar/bar-button.ts";
import { RoomClient } from "../../room/room-client.ts";
import { WebinarService } from "../webinar-service.ts";

/** What opens beside or over the stage: the right end of a webinar's bar. */
@Component({
  selector: "panel-buttons",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarButton],
  styles: ":host { display: contents; }",
  host: { role: "presentation" },
  template: `
    @if (isOnPanel) {
      <li>
        <button
          barButton
          class="toggle"
          icon="bar_chart"
          [look]="look"
          [attr.aria-pressed]="polls.pollValueselected"
          [hasNews]="polls.hasActivePoll && !polls.pollValueselected"
          (click)="openPolls()"
        >
          Polls
        </button>
      </li>
    }
    @if (!isPhone) {
      <li>
        <button
          barButton
          icon="edit_note"
          [attr.aria-pressed]="webinar.displayNotes"
          (click)="webinar.takeNoteDialog()"
        >
          Notes
        </button>
      </li>
    }
    @if (webinar.enableQuestionandAnswer) {
      <li>
        <button
          barButton
          class="toggle"
          icon="contact_support"
          [look]="look"
          [count]="waitingQuestions"
          [waiting]="true"
          [hasNews]="webinar.attendeeSideDot"
          [attr.aria-pressed]="webinar.isQuestionandAnswerPanel"
          (click)="webinar.toggleWebinarQuestionPanel()"
        >
          {{ webinar.attendeeSideDot ? "Your question was answered" : "Questions" }}
        </button>
      </li>
    }
    @if (!room.ME_me?.isWebinarAttendeesHide) {
      <li>
        <button
          barButton
          class="toggle"
          icon="group"
          [look]="look"
          [count]="audienceCount"
          [attr.aria-pressed]="webinar.isShowParticipants"
          (click)="webinar.toggleWebinarAttendees()"
        >
          Attendees
        </button>
      </li>
    }
  `,
})
export class PanelButtons {
  readonly room = inject(RoomClient);
  readonly webinar = inject(WebinarService);
  readonly #pollActions = inject(PollActions);
  /**
   * The template can't reach a # field, so the poll state is offered here. Fields are set in
   * order, so this has to stay below the actions.
   */
  readonly polls = this.#pollActions.pollService;
  readonly isPhone = isMobileWebBrowser;
  /**
   * Goes to the polls, questions and attendees buttons. Notes does without it, as it isn't drawn
   * on phones.
   */
  readonly look = isMobileWebBrowser ? "live" : "plain";

  get isOnPanel() {
    const { ME_me: me } = this.room;
    // While the own peer is null there is no Polls button. The attendees button does the opposite
    // and shows until the peer says otherwise.
    return me !== null && isPanelist(me);
  }

  /** For those who answer them. */
  get waitingQuestions() {
    const { unanswredQuestionAndAnswerList, privateQuestionAndAnswerList } = this.webinar;
    // 3 unanswered and 2 private questions show as 5.
    return unanswredQuestionAndAnswerList.length + privateQuestionAndAnswerList.length;
  }

  get audienceCount() {
    const { GS_nonPanelGroupPeers, GS_myGroupId, GS_isMeInPanelGroup } = this.room;
    // Adds this person if they are in a group other than the panel's. With 12 peers outside the
    // panel an attendee sees 13 and a panelist 12, as does somebody without a group id.
    return GS_nonPanelGroupPeers.length + (GS_myGroupId && !GS_isMeInPanelGroup ? 1 : 0);
  }

  /** The board, or the first poll to write. */
  openPolls() {
    // A running poll is enough to get the board, even if none is saved.
    if (this.polls.hasSavedPolls || this.polls.hasActivePoll) this.#pollActions.selectionManage();
    else void this.#pollActions.openPollCreator();
  }
}
