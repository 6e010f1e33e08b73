/*
 * Decides which layers lie over the stage, from flags in the webinar, poll and live services. A
 * layer exists only while its condition holds, so closing one means changing its flag. The notes
 * and the broadcast preview are loaded when first needed, and the reactions are there throughout.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { isMobileWebBrowser } from "../../core/device.ts";
import { PollService } from "../../polls/poll-service.ts";
import { Floating } from "../../room/page/floating.ts";
import { BroadcastPreview } from "../../studio/golive/broadcast-preview.ts";
import { LiveState } from "../../studio/golive/live-state.ts";
import { NotesPanel } from "../notes/notes-panel.ts";
import { WebinarService } from "../webinar-service.ts";
import { FloatingReactions } from "./floating-reactions.ts";
import { HighlightedQuestion } from "./highlighted-question.ts";
import { PollBubble } from "./poll-bubble.ts";
import { TimeWarning } from "./time-warning.ts";

/** Everything that lies over a webinar's stage. */
@Component({
  selector: "webinar-overlays",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BroadcastPreview, Floating, FloatingReactions, HighlightedQuestion, NotesPanel, PollBubble, TimeWarning],
  template: `
    @if (webinar.WN_showWarning && webinar.answersAudience) {
      <time-warning />
    }
    @if (showsQuestion) {
      <highlighted-question floating="question" />
    }
    @if (webinar.displayNotes) {
      @defer (on immediate) {
        <notes-panel floating="notes" />
      }
    }
    @if (isMobileWebBrowser && polls.hasActivePoll && !polls.pollValueselected) {
      <poll-bubble floating="pollBubble" />
    }
    @if (live.previewVisible) {
      @defer (on immediate) {
        <broadcast-preview floating="streamPreview" />
      }
    }
    <floating-reactions />
  `,
  styles: ":host { display: contents; }",
})
export class WebinarOverlays {
  readonly webinar = inject(WebinarService);
  readonly polls = inject(PollService);
  readonly live = inject(LiveState);
  /**
   * Repeated as a field because a template can reach only members of its class.
   */
  readonly isMobileWebBrowser = isMobileWebBrowser;

  /** Whether a question is on the stage that I haven't hidden. */
  get showsQuestion() {
    const { highlightedQuestionAndAnswer: item, localDismissedHighlight } = this.webinar;
    // The null check comes first, as item.id is read after it. Hiding counts only for those who
    // don't answer: with question "a" hidden, "a" stays away and "b" shows, while those who answer
    // see both. Mobile browsers show neither.
    return (
      item !== null && !isMobileWebBrowser && (this.webinar.answersAudience || item.id !== localDismissedHighlight)
    );
  }
}
