/*
 * Lets somebody who has left an event answer the host's questions, or go back in. Answers kept
 * earlier are read first, then the form is loaded and those that no longer fit it are dropped.
 * While the form is showing, leaving the page keeps the answers under the event's id. Sending them
 * hides the form and forgets the kept copy, and a failure leaves them in place for another try.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  HostListener,
  inject,
  Input,
  type OnInit,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { Router, RouterLink } from "@angular/router";
import { isOn } from "../../../protocol/enumerations.ts";
import { feedbackFormConfig, type FeedbackFormConfig, fits } from "../../../protocol/webinar/feedback-form.ts";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import { AppState } from "../../core/app-state.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { insist } from "../../core/insist.ts";
import { isRoomWindow } from "../../core/navigation/window-role.ts";
import { codeOf, reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { Navbar } from "../../public/navbar.ts";
import { forgetAnswers, keepAnswers, keptAnswers } from "../public-page/kept-answers.ts";
import { type Answer, AnswerField } from "./answer-field.ts";

/** Page for people who leave an event. After a premium webinar it shows the host's questions. */
@Component({
  selector: "thanks-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[inert]": "isSaving" },
  imports: [AnswerField, MatButton, MatIcon, Navbar, RouterLink],
  templateUrl: "./thanks-page.html",
  styleUrl: "./thanks-page.css",
})
export class ThanksPageComponent implements OnInit {
  readonly appState = inject(AppState);
  readonly #remote = inject(WebinarRemote);
  readonly #router = inject(Router);
  readonly #destroyed = untilDestroyed();
  readonly inEventWindow = isRoomWindow();
  /** The same for each try, so that what arrived without an answer counts once. */
  readonly #sendingId = crypto.randomUUID();

  @Input() eventId = "";
  @Input() name = "";
  @Input() email = "";
  @Input() accessCode = "";
  /** The event's number, for the way back. */
  @Input() room = "";

  schema: FeedbackFormConfig | null = null;
  /**
   * Replaced as a whole and never changed in place.
   */
  responses: ReadonlyMap<string, Answer> = new Map();
  isLoading = true;
  showFeedbackForm = false;
  isSubmitted = false;
  isSaving = false;
  isRunning = false;
  problem = "";

  constructor() {
    // Covers moving to another page within the app. Closing or reloading the window doesn't
    // destroy the component, which is why `keep` also listens to `pagehide`.
    inject(DestroyRef).onDestroy(() => this.keep());
  }

  async ngOnInit() {
    // Has to come before loading, which compares these answers with the form. It can't move to the
    // constructor, because `eventId` is not set there yet and is part of the key.
    this.responses = new Map(Object.entries(keptAnswers<Record<string, Answer>>(this.#keptAs)));
    await this.#load();
    this.isLoading = false;
  }

  @HostListener("window:pagehide") keep() {
    // Before the form has loaded and after it was sent the flag is false, so neither an unfinished
    // load nor a finished sending overwrites what is kept.
    if (this.showFeedbackForm) keepAnswers(this.#keptAs, Object.fromEntries(this.responses));
  }

  get #keptAs() {
    return `feedback ${this.eventId}`;
  }

  /** Loads the form as it is now. Answers stay with their questions as long as they fit. */
  async #load() {
    const eventId = Number(this.eventId);
    // An empty or non-numeric id becomes 0 or NaN, and nothing is requested.
    if (!eventId) return;
    try {
      const event = await insist(() => this.#remote.getPublicEventConfig(eventId), this.#destroyed);
      // Both marks are needed: a paid event that is no webinar gets no form.
      this.showFeedbackForm = isOn(event.isPaid) && isOn(event.isWebinarMode);
      this.schema = readDocument(feedbackFormConfig, event.feedbackFormConfig);
      this.isRunning = event.isRunning;
      // An answer survives if its question is still there, it has content and it fits the question
      // as it is now. If the host removed a question, its answer goes too.
      const answered = this.schema?.questions.flatMap((question): [string, Answer][] => {
        const answer = this.responses.get(question.id);
        return answer !== undefined && hasContent(answer) && fits(question, answer) ? [[question.id, answer]] : [];
      });
      // Without a form `answered` is undefined, which makes an empty map.
      this.responses = new Map(answered);
    } catch (error) {
      this.#remote.handleException(error);
    }
  }

  /** The look of the buttons that lead away, quieter beside the form's own one. */
  get wayOut() {
    return this.showFeedbackForm && this.schema ? "text" : "filled";
  }

  setResponse(questionId: string, answer: Answer) {
    this.responses = new Map(this.responses).set(questionId, answer);
  }

  isFormValid() {
    // Optional questions pass unanswered. Without a form the result is false, so nothing can be
    // sent.
    return !!this.schema?.questions.every(({ id, required }) => !required || hasContent(this.responses.get(id)));
  }

  async sendFeedback() {
    // A second press while the first is under way does nothing.
    if (!this.schema || this.isSaving || !this.isFormValid()) return;
    this.isSaving = true;
    this.problem = "";
    // Each answer travels with the label and type it was given under, in the form's order.
    // Unanswered questions are left out instead of sent empty, which is how the host's figures
    // come to count them as skipped.
    const responses = this.schema.questions.flatMap(({ id: questionId, label: questionLabel, type: questionType }) => {
      const answer = this.responses.get(questionId);
      return answer !== undefined && hasContent(answer) ? { questionId, questionLabel, questionType, answer } : [];
    });
    const person = { attendeeName: this.name || "Attendee", attendeeEmail: this.email };
    try {
      await this.#remote.submitAttendeeFeedback({
        accessCode: this.accessCode,
        feedback: { eventId: Number(this.eventId), ...person, responses },
        sendingId: this.#sendingId,
      });
      this.isSubmitted = true;
      // Must be false before the page goes away, or `keep` would store the answers again after
      // they were forgotten.
      this.showFeedbackForm = false;
      forgetAnswers(this.#keptAs);
    } catch (error) {
      this.problem = reasonOf(
        error,
        "Your answers could not be sent. They are still here: check your connection, then try again",
      );
      // With this code the form is loaded again, so the next try runs against the current
      // questions with the answers that still fit.
      if (codeOf(error) === "ANSWERS") await this.#load();
    } finally {
      // Runs after the reload as well, so the page stays inert until the new form is in place.
      this.isSaving = false;
    }
  }

  async goBackIn() {
    const queryParams = this.accessCode ? { accessCode: this.accessCode } : {};
    await this.#router.navigate(["/room", this.room], { queryParams });
  }

  /** Closes the event's window of the desktop app. */
  backToDashboard() {
    // Does nothing where there is no bridge, and a failed closing is ignored.
    void desktopBridge()
      ?.closeRoomWindow()
      .catch(() => {});
  }
}

/**
 * An empty list turns into an empty string and so counts as no answer, while a score of 0 becomes
 * "0" and counts as one.
 */
const hasContent = (answer: Answer | undefined) => answer !== undefined && String(answer) !== "";
