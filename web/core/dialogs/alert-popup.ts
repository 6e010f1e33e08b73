/*
 * Shows one of a fixed set of notices in a dialog. Whoever opens it passes a name, which picks the
 * title, text and button from the table, and may pass a text that replaces the notice's own. The
 * shared question component draws the result.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { answersOf, Question } from "./question.ts";

/**
 * The keys are what callers pass as `name`, so renaming one means changing its callers too.
 */
const notices = {
  "Webinar-presenter-count": {
    title: "The stage is full",
    question: "Make a presenter an attendee first.",
    yes: "Okay",
  },
  "Webinar-ScreenShare": {
    title: "Someone is sharing their screen",
    question: "You can share yours when they stop.",
    yes: "Okay",
  },
  "registration-page-disabled": {
    title: "No registration page",
    question:
      "Registration Page is disabled. You will need to manually import attendee details through the Attendees menu after the event is created.",
    yes: "Got it",
  },
  pollEnded: {
    title: "The poll has ended",
    question: "You cannot view the poll anymore. The poll has been ended by the host.",
    yes: "Okay, Thank you",
  },
  pollEndedOnPhone: { title: "The poll has ended", question: "", yes: "Okay" },
  pollRunning: {
    title: "A poll is running",
    question:
      "Another poll is already running. You cannot create a poll before the running poll is ended. Kindly end the running poll and try again.",
    yes: "Okay, Thank you",
  },
};

export interface AlertPopupData {
  name: keyof typeof notices;
  /** In place of the notice's own. */
  text?: string | undefined;
}

/** A notice with one button. */
@Component({
  selector: "alert-popup",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question
    [heading]="notice.title"
    [question]="data.text ?? notice.question"
    [answers]="answers"
  />`,
})
export class AlertPopupComponent {
  readonly data = inject<AlertPopupData>(MAT_DIALOG_DATA);
  /**
   * Field initializers run in order, so `data` has to stand above this, and this above `answers`.
   */
  readonly notice = notices[this.data.name];
  /**
   * No notice has a text for "no", which leaves the one button from `yes`.
   */
  readonly answers = answersOf({ ...this.notice, isHarmless: true });
}
