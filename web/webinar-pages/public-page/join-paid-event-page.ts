/*
 * Loads an event's public registration page, decides whether people can register now, and takes a
 * visitor from the form to a ticket or to the payment page. The blocks of the page talk to this
 * component through the shared PageVisit, whose callbacks are set before loading starts. Loading
 * stores the event and its page, then checks availability, and either may end in a title and a
 * reason shown in place of the form. Typed answers are kept for the tab until a ticket has come,
 * so they survive a reload or an abandoned payment. `visit.submitting` is the lock that keeps a
 * second submission out.
 */
import { Location } from "@angular/common";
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
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { Title } from "@angular/platform-browser";
import { Router } from "@angular/router";
import type { RegistrationPageData } from "../../../protocol/rest/event-design-calls.ts";
import type { RegistrationAnswers } from "../../../protocol/rest/registration-calls.ts";
import { readDocument } from "../../../protocol/webinar/kept-fields.ts";
import {
  formFieldsOf,
  pageColour,
  registrationPageConfig,
  type RegistrationPageConfig,
} from "../../../protocol/webinar/registration-page.ts";
import { closedBecause, type ClosedRegistration, personNameIn } from "../../../protocol/webinar/registration-rules.ts";
import { AppState } from "../../core/app-state.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { isMobileWebBrowser } from "../../core/device.ts";
import { FocusFirstField } from "../../core/look/field-focus.ts";
import { getAppBaseUrl, goToLanding } from "../../core/navigation/landing.ts";
import { codeOf, isPassing, reasonOf, refusalOf, unreachable } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { mediaAddress } from "../files/media-address.ts";
import { hostText, inStep, namingHost } from "../page-blocks/event-blocks.ts";
import { PageLayout } from "../page-blocks/page-layout.ts";
import { PageVisit } from "../page-blocks/page-visit.ts";
import { forgetAnswers, keepAnswers, keptAnswers, registrationOf } from "./kept-answers.ts";
import { PageFrame } from "./page-frame.ts";
import { TicketDialog } from "./ticket-dialog.ts";
import { WayIn } from "./way-in.ts";

/**
 * onSubmit fills either the code or the notice: the notice is empty just when a code has come with
 * the reply.
 */
interface Ticket {
  accessCode: string;
  /** Shown in place of a code that comes only by mail. */
  notice: string;
  isMailHeld: boolean;
}

/**
 * Widest window, in pixels, that still counts as mobile: 768 does, 769 doesn't.
 */
const narrow = 768;

/**
 * Being a Record over the codes, this stops compiling when a new reason for closed registration
 * has no title.
 */
const titles: Record<ClosedRegistration["code"], string> = {
  NOT_AVAILABLE: "Registration unavailable",
  NOT_OPEN: "Not open yet",
  CLOSED: "Registration Closed",
  SOLD_OUT: "Sold Out",
  STARTED: "Event Started",
};

/** Page on which anybody registers for a webinar. */
@Component({
  selector: "app-join-paid-event",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FocusFirstField, MatButton, MatIcon, MatProgressSpinner, PageFrame, PageLayout, TicketDialog, WayIn],
  providers: [PageVisit],
  templateUrl: "./join-paid-event-page.html",
  styleUrl: "./join-paid-event-page.css",
})
export class JoinPaidEventPage implements OnInit {
  readonly #remote = inject(WebinarRemote);
  readonly #toast = inject(ToastService);
  readonly #router = inject(Router);
  readonly #location = inject(Location);
  readonly #title = inject(Title);
  readonly appState = inject(AppState);
  readonly visit = inject(PageVisit);

  readonly goToLanding = goToLanding;

  /** The event's number, and its passcode if the link has one. */
  @Input() roomId = "";
  @Input() pwd = "";

  loading = true;
  errorTitle = "";
  error = "";
  eventData: RegistrationPageData | null = null;
  pageConfig: RegistrationPageConfig | null = null;
  /** Whether nobody can register any more. Those who have may still come in. */
  isClosed = false;
  /** Whether no answer has come, so that asking again may help. */
  isUnanswered = false;
  /** Whether the visitor has a place already and is asked who they are. */
  isComingBack = false;
  /** The visitor's ticket, which stays in the bar after it is closed. */
  ticket: Ticket | null = null;
  isTicketOpen = false;
  isMobileView = false;
  /** Fetches the page again when registration opens. */
  #opening: ReturnType<typeof setTimeout> | undefined;

  /**
   * A timer left running would load the page for a component that is gone.
   */
  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.#opening));
  }

  /**
   * Needs `roomId`, which Angular sets before this hook. Person, kept answers and callbacks are
   * put into the visit before the page is requested, so they are in place when its blocks appear.
   */
  ngOnInit() {
    this.onResize();
    this.visit.isLive = true;
    const { firstName = "", lastName = "", email = "" } = this.appState.CurrentUser ?? {};
    this.visit.person = {
      "given-name": firstName,
      "family-name": lastName,
      email,
      name: `${firstName} ${lastName}`.trim(),
    };
    this.visit.answers = keptAnswers(registrationOf(this.roomId));
    this.visit.keep = (answers) => {
      // Once there is a ticket nothing more is stored, or a late change in the form would bring
      // back the answers that onSubmit has just removed.
      if (!this.ticket) keepAnswers(registrationOf(this.roomId), answers);
    };
    this.visit.submit = (answers) => this.onSubmit(answers);
    this.visit.comeBack = () => (this.isComingBack = true);
    void this.loadRegistrationPage();
  }

  /** Browsers show the page as it was left when somebody comes back from the payment. */
  @HostListener("window:pageshow") onPageShow() {
    // onSubmit leaves the lock on when it goes to the payment page in a browser. A page restored
    // from the browser's cache would still carry it, and onSubmit would ignore each further
    // attempt.
    this.visit.submitting = false;
  }

  @HostListener("window:resize") onResize() {
    this.isMobileView = innerWidth <= narrow;
  }

  /**
   * False only for a narrow window that isn't a mobile web browser. closeModal relies on it too.
   */
  get showDesktopActions() {
    return !this.isMobileView || isMobileWebBrowser;
  }

  get background() {
    const { backgroundType, backgroundColor, backgroundImage } = this.pageConfig ?? {};
    if (backgroundType !== "image" || !backgroundImage) return backgroundColor || pageColour;
    // JSON.stringify puts the address in quotes and escapes quotes within it, so that a space or
    // bracket in it doesn't end the CSS url() early.
    return `url(${JSON.stringify(mediaAddress(backgroundImage, this.appState.RestUrl))}) center/cover no-repeat`;
  }

  /**
   * With the passcode "42" and the code "AB" the link ends in "?pwd=42&accessCode=AB".
   * URLSearchParams encodes characters that have a meaning in addresses.
   */
  get joinLink() {
    return `${getAppBaseUrl()}/home/${this.roomId}?${new URLSearchParams(this.#entry).toString()}`;
  }

  /**
   * Runs at the start, when registration opens, and after answers were refused. It clears the old
   * error first, as the check for an empty page below depends on it.
   */
  async loadRegistrationPage() {
    this.loading = true;
    this.isUnanswered = false;
    this.error = "";
    try {
      const data = await this.#remote.getRegistrationPageData(this.roomId);
      this.eventData = data;
      this.visit.event = data;
      this.pageConfig = pageOf(data);
      if (data.eventName) this.#title.setTitle(data.eventName);
      this.checkAvailability();
      // The reason for a closed registration goes first and isn't overwritten. A page that
      // couldn't be read is null and counts as empty here, just like one without blocks.
      if (!this.error && !this.pageConfig?.blocks.length)
        this.#refuse("Nothing to see yet", "The host is still working on this page. Come back a little later.");
    } catch (error) {
      const title = codeOf(error) === "ENDED" ? "Event Ended" : "This page can't be shown";
      this.#refuse(title, reasonOf(error, "Vimo can't be reached. Check your connection."));
      // Set apart from the text, so that the page can tell a passing failure from a final refusal.
      this.isUnanswered = isPassing(error);
    }
    this.loading = false;
  }

  /** Returns whether people can register now, and shows why not. */
  checkAvailability() {
    // Uses the event as last loaded, so it makes no request. Without an event it reports true and
    // shows nothing.
    const event = this.eventData;
    const closed = event && closedBecause(event, Number(event.ticketsSold ?? 0), clock.now());
    this.isClosed = !!closed;
    // Only this reason goes away by itself, so it alone starts the wait for a new load.
    if (closed?.code === "NOT_OPEN") this.#loadAt(event?.registrationOpenTime ?? 0);
    if (closed) this.#refuse(titles[closed.code], inVisitorTimeZone(closed.message, closed.time));
    return !closed;
  }

  /** Loads the page at a moment. It looks at the clock each minute, as computers sleep. */
  #loadAt(moment: number) {
    // Each call replaces the timer before, so at most one is pending.
    clearTimeout(this.#opening);
    const left = moment - clock.now();
    const look = () => {
      if (clock.now() < moment) this.#loadAt(moment);
      else void this.loadRegistrationPage();
    };
    // With 150 seconds left it waits 60, 60 and 30 seconds and then loads. The cap also keeps the
    // delay below the limit of setTimeout, about 24.8 days, above which browsers fire at once.
    this.#opening = setTimeout(look, Math.min(left, 60_000));
  }

  /** Enters with the address of somebody who has a place. */
  async enterAs(email: string) {
    // The address is the whole answer here. The flag tells the platform that this is a return, and
    // it keeps onSubmit from looking for a name.
    await this.onSubmit({ email }, true);
  }

  /**
   * Ends in one of three ways: a payment page, a ticket, or a message. Without a loaded event, or
   * while another submission is under way, it does nothing.
   */
  async onSubmit(responses: RegistrationAnswers, isReturning = false) {
    const { eventData } = this;
    const eventid = eventData?.eventId;
    if (!eventid || this.visit.submitting) return;
    this.visit.submitting = true;
    if (!isReturning) this.#rememberName(responses);
    try {
      const submission = { eventid, responses, marketingConsent: false, isReturning };
      // What remains of the reply goes into `times`, which is laid over the event below, so the
      // ticket shows the reply's values rather than those from loading.
      const { registration, message, ...times } = await this.#remote.registerForWebinar(submission);
      if (registration.paymentUrl) {
        const isInApp = !!desktopBridge(); // which leaves payments to the user's own browser
        // In the app this page stays open beside the browser, so the form is released at once. In
        // a browser the lock holds while the payment page loads, which stops a second click from
        // registering again.
        this.visit.submitting = !isInApp;
        const text = isInApp ? "Pay in your browser. Your access code comes by email" : "Opening the payment page…";
        this.#toast.toast(text, ToastKind.Success, isInApp ? 10_000 : 3000);
        location.assign(registration.paymentUrl);
        // The kept answers aren't removed on this path: if the payment is given up, the form can
        // be filled from them again.
        return;
      }
      const { accessCode, isMailHeld } = registration;
      this.eventData = { ...eventData, ...times };
      const notice = accessCode ? "" : message || "Your access code was emailed to you";
      this.ticket = { accessCode: accessCode ?? "", notice, isMailHeld };
      this.isTicketOpen = true;
      // Comes after the ticket is set, as from then on `visit.keep` stores nothing.
      forgetAnswers(registrationOf(this.roomId));
      this.visit.submitting = false;
    } catch (error) {
      // Released before the reload below, so the visitor can submit the renewed form.
      this.visit.submitting = false;
      const { code = "", time } = refusalOf(error);
      const reason = reasonOf(error, "Registration failed. Check your connection and try again.");
      this.#toast.toast(inVisitorTimeZone(reason, time), ToastKind.Danger, 10_000);
      if (code === "ANSWERS") await this.loadRegistrationPage(); // the form as it is now, with what was typed
    }
  }

  /** Enters with the code from their mail. */
  async enterWith(accessCode: string) {
    this.visit.submitting = true;
    try {
      const { valid } = await this.#remote.verifyAccessCode(this.roomId, accessCode);
      // The code is passed on directly, as this path creates no ticket from which #entry could
      // take it.
      if (valid) await this.#router.navigate(["/home", this.roomId], { queryParams: this.#entryWith(accessCode) });
      else this.#toast.toast("This access code isn't right", ToastKind.Danger, 5000);
    } catch (error) {
      this.#toast.toast(reasonOf(error, unreachable), ToastKind.Danger, 5000);
    }
    this.visit.submitting = false;
  }

  async navigateToEvent() {
    await this.#router.navigate(["/room", this.roomId], { queryParams: this.#entry });
  }

  async closeModal() {
    this.isTicketOpen = false;
    // Guests, and users without the desktop actions, stay on this page, where the ticket remains
    // at hand.
    if (this.showDesktopActions && this.appState.CurrentUser) await this.#router.navigateByUrl("/dashboard");
  }

  goBack() {
    // A tab opened straight from a link has a single history entry and nowhere to go back to, so
    // it leads to the start page.
    if (history.length > 1) this.#location.back();
    else goToLanding();
  }

  get #entry() {
    return this.#entryWith(this.ticket?.accessCode ?? "");
  }
  #entryWith(accessCode: string) {
    // Spreading an empty passcode adds nothing, so the address gets no bare "pwd=".
    return { ...(this.pwd && { pwd: this.pwd }), accessCode };
  }

  /** Keeps a guest's name for the room, which then needn't ask for it. */
  #rememberName(responses: RegistrationAnswers) {
    // The name is found with the help of the page's form fields. Without a page the list is empty
    // and the answers alone have to do.
    const name = personNameIn(responses, this.pageConfig ? formFieldsOf(this.pageConfig) : []);
    if (name && !this.appState.CurrentUser) sessionStorage.setItem("peerName", name);
  }

  /**
   * A non-empty `error` marks the page as refused: loadRegistrationPage tests it before it reports
   * an empty page.
   */
  #refuse(title: string, reason: string) {
    this.errorTitle = title;
    this.error = reason;
  }
}

/** The page of an event, also of earlier versions that have everything about it in one block. */
function pageOf(event: RegistrationPageData) {
  // Null means that the stored page doesn't fit the schema, which the caller shows as a page
  // without content.
  const page = readDocument(registrationPageConfig, event.registrationPageConfig);
  if (!page) return null;
  if (!page.blocks.some(({ type }) => type === "banner-info"))
    return event.hostName ? namingHost(page, event.hostName) : page;
  // Only pages with a "banner-info" block get this far. Their event details are brought in line
  // with the event's current data, and an empty description falls back to the host's message.
  const { clientDate = "", clientStartTime = "", clientEndTime = "" } = event.clientInfo ?? {};
  return inStep(page, {
    eventName: event.eventName ?? "",
    eventDateTime: `Date: ${clientDate}   Time: ${clientStartTime} - ${clientEndTime}`,
    eventHost: hostText(event.hostName ?? ""),
    eventDescription: event.eventDescription || event.hostMessage || "",
    banner: "",
  });
}

/** Replaces the platform's times, as in "Registration opens on 2027-01-14T15:00:00.000Z.", by the visitor's. */
const inVisitorTimeZone = (message: string, time: unknown) =>
  typeof time === "string" ? message.replace(time, formatInstant(time, "MMM d, yyyy, h:mm a")) : message;
