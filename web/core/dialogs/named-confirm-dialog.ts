import { ChangeDetectionStrategy, Component, inject, type Injector } from "@angular/core";
import { MAT_DIALOG_DATA, MatDialog } from "@angular/material/dialog";
import { type Answer, Question } from "./question.ts";
import { saysYes } from "./says-yes.ts";

const noYes = { cancel: "No", confirm: "Yes" };
const makeIt = { cancel: "No, Keep It", confirm: "Yes, Make It" };

const namedQuestions = {
  endMeetingDialog: { question: "End the meeting for everyone?", ...noYes, isDanger: true },
  endTournament: {
    question: "The events of all its teams end, too. End the tournament for everyone?",
    cancel: "Not now",
    confirm: "End tournament",
    isDanger: true,
  },
  endTeam: {
    question: "The tournament goes on. End this team's event for everyone?",
    cancel: "Not now",
    confirm: "End event",
    isDanger: true,
  },
  endWhiteboard: {
    question: "The drawing will be lost. End the whiteboard for everyone?",
    cancel: "Keep it",
    confirm: "End board",
    isDanger: true,
  },
  endFilm: { question: "The film ends for everyone. End it?", ...noYes, isDanger: true },
  stopPoll: {
    question:
      "Attendees will no longer be able to vote in this poll. However, the poll and its results will remain visible. Are you sure you want to end the poll?",
    ...noYes,
  },
  leaveWebinar: {
    question: "Leaving ends the webinar for everyone.",
    cancel: "Stay",
    confirm: "End webinar",
    isDanger: true,
  },
  leaveEvent: { question: "Leave the event?", cancel: "Stay", confirm: "Leave", isDanger: true },
  closeApp: { question: "Close Vimo?", cancel: "Stay", confirm: "Close", isDanger: true },
  leaveTeam: {
    question: "Leave your team?",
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
  /** What would be lost, said before it: the question stands next to its answers. */
  also?: string | null;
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
  readonly question = [this.data.count, this.data.also, this.#texts.question]
    .filter((part) => part !== undefined && part !== null)
    .join(" ");
  readonly answers: Answer[] = [
    { text: this.#texts.cancel, result: "no" },
    { text: this.#texts.confirm, result: "yes", isDanger: !!this.#texts.isDanger },
  ];
}

/** Asks one of these, once at a time. */
export async function isMeant(injector: Injector, name: NamedConfirmData["name"], also?: string | null) {
  const dialog = injector.get(MatDialog);
  return !dialog.getDialogById(name) && saysYes(dialog, NamedConfirmDialogComponent, { name, also }, { id: name });
}
