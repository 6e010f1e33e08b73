/*
 * Asks the platform again and again about one checkout session until the payment is confirmed or
 * refused, and shows a spinner, the ticket or an apology. A pending reply and a passing failure
 * both lead to another question after a pause; any other outcome ends the loop. `loading` covers
 * the whole wait, and `status` chooses between the two final views once it is false.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, Input, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { Router } from "@angular/router";
import { AppState } from "../../core/app-state.ts";
import { getAppBaseUrl, goToLanding } from "../../core/navigation/landing.ts";
import { isPassing } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { forgetAnswers, registrationOf } from "./kept-answers.ts";
import { PageFrame } from "./page-frame.ts";
import { TicketCard } from "./ticket-card.ts";

/**
 * Milliseconds between the end of one check and the start of the next, so slow replies never
 * overlap.
 */
const pause = 2000;
/**
 * Milliseconds after which the page adds a note about the delay. The checks go on regardless.
 */
const usualTime = 15_000;

/** Page after the checkout. It waits for the platform's word that the ticket is paid. */
@Component({
  selector: "registration-success-page",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatProgressSpinner, PageFrame, TicketCard],
  styleUrl: "./join-paid-event-page.css",
  template: `
    <page-frame background="#F2F2F5" [canGoBack]="false">
      @if (loading) {
        <section class="card state" role="status">
          <mat-progress-spinner mode="indeterminate" diameter="50" />
          <p>Confirming your secure payment...</p>
          @if (isLate) {
            <p>
              This takes longer than usual. You may close this page: your access code comes by email as soon as the
              payment is confirmed. If it doesn't come, ask the host.
            </p>
          }
        </section>
      } @else if (status === "confirmed") {
        <section class="card state">
          <ticket-card
            [event]="event"
            [joinLink]="joinLink"
            [accessCode]="accessCode"
            [leaving]="isGuest ? '' : 'Return to Dashboard'"
            (join)="navigateToEvent()"
            (leave)="goToDashboard()"
          />
        </section>
      } @else {
        <section class="card state" role="alert">
          <mat-icon>error</mat-icon>
          <h1>Oops!</h1>
          <p>There is no paid ticket here. If you have paid, your access code comes by email.</p>
          @if (isGuest) {
            <button matButton="filled" (click)="goToLanding()">To the start page</button>
          } @else {
            <button matButton="filled" (click)="goToDashboard()">Go to Dashboard</button>
          }
        </section>
      }
    </page-frame>
  `,
})
export class RegistrationSuccessPageComponent implements OnInit {
  readonly #remote = inject(WebinarRemote);
  readonly #router = inject(Router);
  #timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Clearing the timer can't stop a request that is already on its way. This flag keeps its reply
   * from starting a new timer after the page has been left.
   */
  #isGone = false;
  /**
   * performance.now() only moves forward, so a correction of the computer's clock doesn't distort
   * the wait.
   */
  readonly #start = performance.now();
  /** Guests have no dashboard. */
  readonly isGuest = !inject(AppState).CurrentUser;
  readonly goToLanding = goToLanding;

  /**
   * Names the checkout to ask about. If it is empty the page fails at once, without a request.
   */
  @Input() session_id = "";
  loading = true;
  isLate = false;
  status = "";
  event: TicketCard["event"] = {};
  eventNumber = "";
  accessCode = "";

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.#isGone = true;
      clearTimeout(this.#timer);
    });
  }

  /**
   * Meaningful only after confirmation, when the event number and the code have been filled in.
   */
  get joinLink() {
    return `${getAppBaseUrl()}/home/${this.eventNumber}?accessCode=${this.accessCode}`;
  }

  async ngOnInit() {
    if (this.session_id) await this.#check();
    else this.#fail();
  }

  async navigateToEvent() {
    await this.#router.navigate(["/room", this.eventNumber], { queryParams: { accessCode: this.accessCode } });
  }

  async goToDashboard() {
    await this.#router.navigateByUrl("/dashboard");
  }

  async #check() {
    try {
      const reply = await this.#remote.getRegistrationConfirmation(this.session_id);
      // May be "pending" for a while. The template doesn't look at it until `loading` is false.
      this.status = reply.status;
      if (reply.status === "confirmed") {
        this.event = reply;
        this.eventNumber = reply.eventNumber ?? "";
        this.accessCode = reply.accessCode ?? "";
        // Registration leaves the answers in the tab when it hands over to the payment page, so
        // they are removed here. The key is built from the event number, which must be set first.
        forgetAnswers(registrationOf(this.eventNumber));
        this.loading = false;
        return;
      }
      if (reply.status !== "pending") {
        this.#fail();
        return;
      }
    } catch (error) {
      // Without an answer the page asks again, but a refusal is final.
      if (!isPassing(error)) {
        this.#fail();
        return;
      }
    }
    // If replies come at once, the checks run at about 0, 2, 4 seconds and so on. The one at 14
    // seconds is still in time, and the one at 16 turns the note on.
    this.isLate = performance.now() - this.#start > usualTime;
    if (!this.#isGone) this.#timer = setTimeout(() => void this.#check(), pause);
  }

  /**
   * Sets no timer, so this also ends the asking.
   */
  #fail() {
    this.status = "error";
    this.loading = false;
  }
}
