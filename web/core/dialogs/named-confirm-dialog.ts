import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { type Answer, Question } from "./question.ts";

const noYes = { cancel: "No", confirm: "Yes" };
const makeIt = { cancel: "No, Keep It", confirm: "Yes, Make It" };

const namedQuestions = {
  endMeetingDialog: { question: "End the meeting for everyone?", ...noYes, isDanger: true },
  endTournament: {
    question: "End the tournament for everyone? The rooms of all its teams close.",
    ...noYes,
    isDanger: true,
  },
  endTeam: { question: "End the room of this team for everyone? The tournament goes on.", ...noYes, isDanger: true },
  endWhiteboard: {
    question: "End the whiteboard for everyone? What is drawn on it goes.",
    cancel: "Keep it",
    confirm: "End board",
    isDanger: true,
  },
  stopPoll: {
    question:
      "Attendees will no longer be able to vote in this poll. However, the poll and its results will remain visible. Are you sure you want to end the poll?",
    ...noYes,
  },
  leaveWebinar: { question: "The webinar ends for everyone when you leave. End it?", ...noYes, isDanger: true },
  endLiveWebinar: {
    question: "The webinar ends for everyone, and your live stream with it. End both?",
    ...noYes,
    isDanger: true,
  },
  leaveLive: {
    question: "Your live stream ends when you leave. Leave?",
    cancel: "Stay",
    confirm: "Leave",
    isDanger: true,
  },
  leaveStudio: {
    question: "The programme ends when you leave, and a look that isn't saved as a brand is lost. Leave?",
    cancel: "Stay",
    confirm: "Leave",
    isDanger: true,
  },
  leaveSong: {
    question: "The video that you play ends for everyone when you leave. Leave?",
    cancel: "Stay",
    confirm: "Leave",
    isDanger: true,
  },
  endStudio: {
    question: "End the event for everyone? A look that isn't saved as a brand is lost.",
    ...noYes,
    isDanger: true,
  },
  leaveTeam: {
    question: "Your game isn't shown any more when you leave your team. Leave?",
    cancel: "Stay",
    confirm: "Leave",
    isDanger: true,
  },
  newStreamKey: {
    question: "The old key stops working at once, and a game that is streamed with it ends. Make a new key?",
    cancel: "Keep it",
    confirm: "New key",
    isDanger: true,
  },
  webinarMakePresenter: { question: "Make this attendee a presenter?", ...makeIt },
  webinarMakeAttendee: { question: "Make this presenter an attendee?", ...makeIt },
  enableQuestionandAnswer: { question: "Are you sure you want to enable Questions and Answers?", ...noYes },
  disableQuestionandAnswer: { question: "Are you sure you want to disable Questions and Answers?", ...noYes },
  enablePublicChat: { question: "Are you sure you want to enable Public Chat?", ...noYes },
  disablePublicChat: { question: "Are you sure you want to disable Public chat?", ...noYes },
  questionsUploaded: {
    question: "Questions are already uploaded, do you want to add more questions",
    cancel: "No",
    confirm: "Yes",
  },
};

export interface NamedConfirmData {
  name: keyof typeof namedQuestions;
  /** How many there are, said before the question. */
  count?: number;
  /** What else is to be known, said after it. */
  also?: string;
}

/** Closes with "yes" or "no". */
@Component({
  selector: "named-confirm-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question heading="Confirm?" [question]="question" [answers]="answers" />`,
})
export class NamedConfirmDialogComponent {
  readonly data: NamedConfirmData = inject(MAT_DIALOG_DATA);
  readonly #texts: { question: string; cancel: string; confirm: string; isDanger?: boolean } =
    namedQuestions[this.data.name];
  readonly question = [this.data.count, this.#texts.question, this.data.also]
    .filter((part) => part !== undefined)
    .join(" ");
  readonly answers: Answer[] = [
    { text: this.#texts.cancel, result: "no" },
    { text: this.#texts.confirm, result: "yes", isDanger: !!this.#texts.isDanger },
  ];
}
