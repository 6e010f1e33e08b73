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
};

export interface AlertPopupData {
  name: keyof typeof notices;
}

/** A notice with one button. */
@Component({
  selector: "alert-popup",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question
    [heading]="notice.title"
    [question]="notice.text"
    [answers]="[{ text: notice.button, result: 'okay' }]"
  />`,
})
export class AlertPopupComponent {
  readonly notice = notices[inject<AlertPopupData>(MAT_DIALOG_DATA).name];
}
