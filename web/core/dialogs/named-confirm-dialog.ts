/*
 * Asks a fixed set of yes-or-no questions, each known by its name. A caller passes a name to the
 * function at the end, which opens the dialog and waits; the dialog looks up the texts, puts any
 * extra parts before the question and leaves the drawing to the shared question component. The
 * name is also the id of the open dialog, which keeps the same question from being asked twice at
 * once.
 */
import { ChangeDetectionStrategy, Component, inject, type Injector } from "@angular/core";
import { MAT_DIALOG_DATA, MatDialog } from "@angular/material/dialog";
import { answersOf, Question, type QuestionTexts } from "./question.ts";
import { saysYes } from "./says-yes.ts";

const noYes = { no: "No", yes: "Yes" };
/**
 * Without this flag the yes button is marked as dangerous, so a new entry that ends or deletes
 * nothing should spread one of the harmless sets.
 */
const harmless = { ...noYes, isHarmless: true };
const makeIt = { no: "No, Keep It", yes: "Yes, Make It", isHarmless: true };

/**
 * Checked with "satisfies" rather than typed as a record, so that the keys stay known as literal
 * names. A misspelt name then fails to compile instead of finding no texts.
 */
const namedQuestions = {
  endMeetingDialog: { question: "End the event for everyone?", ...noYes },
  endTournament: {
    question: "The events of all its teams end, too. End the tournament for everyone?",
    no: "Not now",
    yes: "End tournament",
  },
  endTeam: {
    question: "The tournament goes on. End this team's event for everyone?",
    no: "Not now",
    yes: "End event",
  },
  endWhiteboard: {
    question: "The drawing will be lost. End the whiteboard for everyone?",
    no: "Keep it",
    yes: "End board",
  },
  endFilm: { question: "The film ends for everyone. End it?", no: "Keep it", yes: "End film" },
  startPollAgain: {
    question: "This poll's votes will be lost once somebody votes again. Start it again?",
    no: "Not now",
    yes: "Start again",
  },
  stopPoll: {
    question:
      "Attendees will no longer be able to vote in this poll. However, the poll and its results will remain visible. Are you sure you want to end the poll?",
    ...harmless,
  },
  leaveWebinar: {
    question: "Leaving ends the webinar for everyone.",
    no: "Stay",
    yes: "End webinar",
  },
  leaveEvent: { question: "Leave the event?", no: "Stay", yes: "Leave" },
  signOut: {
    question: "You are in an event in another window, and leave it when you sign out. Sign out?",
    no: "Not now",
    yes: "Sign out",
  },
  signInHere: {
    question: "You were signed out. To keep what you have typed, sign in in another tab, and then save it here.",
    no: "Keep editing",
    yes: "Sign in here",
  },
  signInInApp: {
    question: "You were signed out. What you haven't saved will be lost when you sign in again, so copy it first.",
    no: "Keep editing",
    yes: "Sign in",
  },
  closeApp: { question: "Close Vimo?", no: "Stay", yes: "Close" },
  reloadPage: { question: "Reload the page?", no: "Not now", yes: "Reload" },
  leaveTeam: {
    question: "Leave your team?",
    no: "Stay",
    yes: "Leave",
  },
  newStreamKey: {
    question: "The old key stops working at once, and a game that is streamed with it ends. Make a new key?",
    no: "Keep it",
    yes: "New key",
  },
  webinarMakePresenter: { question: "Make {person} a presenter?", ...makeIt },
  webinarMakeAttendee: { question: "Make {person} an attendee?", ...makeIt },
  enableQuestionandAnswer: {
    question: "Are you sure you want to enable Questions and Answers?",
    ...harmless,
  },
  disableQuestionandAnswer: {
    question: "Are you sure you want to disable Questions and Answers?",
    ...harmless,
  },
  enablePublicChat: { question: "Are you sure you want to enable Public Chat?", ...harmless },
  disablePublicChat: { question: "Are you sure you want to disable Public chat?", ...harmless },
  questionsUploaded: {
    question: "Questions are already uploaded, do you want to add more questions",
    ...harmless,
  },
} satisfies Record<string, QuestionTexts>;

export interface NamedConfirmData {
  name: keyof typeof namedQuestions;
  /** How many there are, said before the question. */
  count?: number;
  /** What would be lost, said before it: the question stands next to its answers. */
  also?: string | null;
  /** Whom it is about, as simple markup. */
  person?: string;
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
  /**
   * Fields are set in the order they are written, so the data has to stand above this.
   */
  readonly #texts: QuestionTexts = namedQuestions[this.data.name];
  /**
   * Only undefined and null are dropped, so a count of 0 is still said. A count of 12 with
   * "questionsUploaded" begins "12 Questions are already uploaded". The name is put in by a
   * function, because "$&" and the like in a plain replacement string would be read as patterns.
   */
  readonly question = [this.data.count, this.data.also, this.#texts.question]
    .filter((part) => part !== undefined && part !== null)
    .join(" ")
    .replace("{person}", () => this.data.person ?? "");
  readonly answers = answersOf(this.#texts);
}

/** Asks one of these, once at a time. */
export async function isMeant(injector: Injector, name: NamedConfirmData["name"], also?: string | null) {
  const dialog = injector.get(MatDialog);
  // While the same question is open, a second call gets false at once and leaves the first one
  // waiting for its answer. Closing without an answer is false, too. The id also names the
  // paragraph that screen readers read out.
  return !dialog.getDialogById(name) && saysYes(dialog, NamedConfirmDialogComponent, { name, also }, { id: name });
}
