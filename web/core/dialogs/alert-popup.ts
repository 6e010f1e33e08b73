import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { Question } from "./question.ts";

const notices = {
  "Webinar-presenter-count": {
    title: "The stage is full",
    text: "Make a presenter an attendee first.",
    button: "Okay",
  },
  "Webinar-ScreenShare": {
    title: "Someone shares their screen",
    text: "You can share yours when they have stopped.",
    button: "Okay",
  },
  "registration-page-disabled": {
    title: "No registration page",
    text: "Registration Page is disabled. You will need to manually import attendee details through the Attendees menu after the event is created.",
    button: "Got it",
  },
  pollEnded: {
    title: "The poll has ended",
    text: "You cannot view the poll anymore. The poll has been ended by the host.",
    button: "Okay, Thank you",
  },
  pollEndedOnPhone: { title: "The poll has ended", text: "", button: "Okay" },
  pollRunning: {
    title: "A poll is running",
    text: "Another poll is already running. You cannot create a poll before the running poll is ended. Kindly end the running poll and try again.",
    button: "Okay, Thank you",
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
    [question]="data.text ?? notice.text"
    [answers]="[{ text: notice.button, result: 'okay' }]"
  />`,
})
export class AlertPopupComponent {
  readonly data = inject<AlertPopupData>(MAT_DIALOG_DATA);
  readonly notice = notices[this.data.name];
}
