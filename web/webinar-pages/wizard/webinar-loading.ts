/*
 * Fetches an event and spreads it over the wizard's shared state: the draft, its three documents,
 * the banner and what is known to be stored. Both ways of loading go through one fetch, which
 * clears the old state, waits for the answer and then lets a callback fill in the new one. A key
 * such as "edit 7" or "copy 7" names the latest request. It is compared again after the wait, so a
 * slow answer can't overwrite a webinar that was opened later.
 */
import { inject } from "@angular/core";
import { Router } from "@angular/router";
import type * as v from "valibot";
import { type EventRecord, isPremiumWebinar } from "../../../protocol/event-record.ts";
import { feedbackFormConfig } from "../../../protocol/webinar/feedback-form.ts";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import { emailTemplateConfig } from "../../../protocol/webinar/mail-template.ts";
import { registrationPageConfig } from "../../../protocol/webinar/registration-page.ts";
import { clock } from "../../core/dates/clock.ts";
import { EventMaking } from "../../core/rest/event-making.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { isPassing, reasonOf } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { newSchedule } from "./schedule.ts";
import { draftOf, newDraft, newEventNumber, newPasscode } from "./webinar-draft.ts";
import { EditorSteps, storedAs, type WizardState } from "./wizard-state.ts";

/** Fills a wizard: with a stored webinar, a copy of one, or a new one. */
export class WebinarLoading {
  readonly #state: WizardState;
  readonly #eventRemote = inject(EventRemote);
  readonly #webinarRemote = inject(WebinarRemote);
  readonly #router = inject(Router);
  readonly #toast = inject(ToastService);
  /** What is wanted now. Answers to earlier requests are dropped. */
  #wanted: string | null = null;
  /**
   * Starts as "ready", since a new webinar needs no request. "failed" is set only for passing
   * errors, where tryAgain can help.
   */
  state: "loading" | "ready" | "failed" = "ready";
  /** Asks again after a lost connection. */
  tryAgain = () => {};

  constructor(state: WizardState) {
    this.#state = state;
  }

  /** Loads a stored webinar, to be changed. */
  fetchEventDetails(eventId: number) {
    // The callback's order matters: storedAs is given the wizard's content, so the event has to be
    // filled in first.
    return this.#fetch(`edit ${String(eventId)}`, eventId, (event) => {
      this.#populate(event);
      this.#state.savedBy.former = event.designsSavedBy ?? null;
      this.#state.stored = storedAs(event, this.#state.content);
      this.#state.markAsKnown();
      // Not awaited, so the webinar can be edited before the numbers are there.
      void this.#countPeople(eventId);
    });
  }

  /** Begins a webinar like a stored one, at another time. Resolves with whether it is there. */
  fetchCloneSource(eventId: number) {
    return this.#fetch(`copy ${String(eventId)}`, eventId, (event) => {
      // Fills in everything from the source first. The assignment below then replaces what must
      // not be shared with it, such as the eventId, number, passcode and times. The other way
      // round, #populate would put the source's values back.
      this.#populate(event, true);
      this.#state.making = new EventMaking(this.#eventRemote, eventId);
      Object.assign(this.#state.webinar, {
        ...newSchedule(clock.now()),
        eventId: null,
        id: newEventNumber(),
        passcode: newPasscode(),
        ticketSold: 0,
        ticketAvailability: "open",
      });
      const text = "Event data loaded for rescheduling. Please update the date/time and publish.";
      this.#toast.toast(text, ToastKind.Success, 7000);
    });
  }

  /** Begins a new webinar, unless one has been begun. */
  initDefaults() {
    // Any earlier request counts, also one that still runs or has failed, so defaults never
    // replace a webinar that was asked for.
    if (this.#wanted !== null) return;
    this.#wanted = "new";
    this.#state.webinar = newDraft(this.#state.appState.CurrentUser);
    this.#state.markAsKnown();
  }

  /** Notes that the webinar is stored now, so that its own address doesn't load it again. */
  hasBecome(eventId: number) {
    // A later fetchEventDetails with this id finds the same key and ends at once, which keeps the
    // host's unsaved input.
    this.#wanted = `edit ${String(eventId)}`;
  }

  /** Fetches a webinar once, until another one is wanted. */
  async #fetch(wanted: string, eventId: number, fill: (event: EventRecord) => void) {
    // False means that nothing was filled in by this call, not that the webinar is missing.
    if (this.#wanted === wanted) return false;
    // Set before the first await, so that an earlier request finds another key when its answer
    // comes.
    this.#wanted = wanted;
    this.#reset();
    this.state = "loading";
    this.tryAgain = () => {
      // Without this the key would still match, and the new attempt would end at its first line.
      this.#wanted = null;
      void this.#fetch(wanted, eventId, fill);
    };
    try {
      const event = await this.#eventRemote.getMyEventsById(eventId);
      if (this.#wanted !== wanted) return false;
      if (event && isPremiumWebinar(event)) {
        fill(event);
        this.state = "ready";
        return true;
      }
      await this.#leave("This event isn't a premium webinar");
    } catch (error) {
      // The error of a request that is no longer wanted must neither show a message nor leave the
      // page.
      if (this.#wanted !== wanted) return false;
      if (isPassing(error)) this.state = "failed";
      else await this.#leave(reasonOf(error, "This webinar could not be opened"));
    }
    return false;
  }

  async #leave(reason: string) {
    this.#toast.toast(reason, ToastKind.Danger);
    await this.#router.navigateByUrl("/dashboard");
  }

  /**
   * Removes what belongs to the webinar before: held files, documents, counts and the steps to
   * undo. The draft itself stays until #populate replaces it.
   */
  #reset() {
    this.#state.files.forget();
    Object.assign(this.#state, {
      making: new EventMaking(this.#eventRemote),
      stored: null,
      idError: "",
      registrationData: null,
      emailData: null,
      feedbackData: null,
      steps: new EditorSteps(),
      counts: {},
      told: { start: null, blocks: {} },
    });
  }

  async #countPeople(eventId: number) {
    const counts = await this.#webinarRemote.getPeopleCounts(eventId).catch(this.#webinarRemote.handleException);
    // Another webinar, or a copy with a null eventId, may have been opened during the request. Its
    // counts must not come from this one.
    if (counts && this.#state.webinar.eventId === eventId)
      this.#state.counts = { registrations: counts.registered, "feedback-responses": counts.answered };
  }

  #populate(event: EventRecord, isCopy = false) {
    const state = this.#state;
    state.webinar = draftOf(event, state.appState.CurrentUser);
    state.markPageAsTold();
    state.registrationData = this.#read(registrationPageConfig, event.registrationPageConfig, "registration page");
    state.emailData = this.#read(emailTemplateConfig, event.emailSectionConfig, "email template");
    state.feedbackData = this.#read(feedbackFormConfig, event.feedbackFormConfig, "feedback form");
    // Not awaited, so a slow picture doesn't hold up the wizard. The banner's store waits for it
    // before it uploads.
    state.banner.load(event.eventId ?? 0, isCopy).catch(this.#eventRemote.handleException);
  }

  /** Reads a document. A damaged one is reported and makes room for a new one. */
  #read<S extends v.GenericSchema>(schema: S, stored: string | null | undefined, name: string) {
    // No stored text is normal and gives no message. Only a text that is there but can't be read
    // is reported.
    const read = readDocument(schema, stored);
    if (stored && !read)
      this.#toast.toast(`Your ${name} could not be read, and was replaced by a new one`, ToastKind.Warning, 8000);
    return read;
  }
}
