import { DestroyRef, inject } from "@angular/core";
import { Router } from "@angular/router";
import { isOn } from "../../../protocol/enumerations.ts";
import { addressesOf, type EventRecord, isPaidEvent } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { inOurDigits } from "../../core/typed-digits.ts";
import { readEntry } from "./event-entry-text.ts";

/** The base of the join dialog and the join page: an entry becomes an event, and the way into its room. */
export abstract class EventEntry {
  protected readonly appState = inject(AppState);
  protected readonly eventRemote = inject(EventRemote);
  protected readonly router = inject(Router);
  protected readonly userRemote = inject(UserRemote);
  protected readonly webinarRemote = inject(WebinarRemote);
  readonly #life = inject(DestroyRef);
  /** The last link whose access code was read, as a better code may have been typed since. */
  #readLink = "";

  /** An invitation link or a bare event number, as typed. */
  eventLink = "";
  eventId = "";
  eventPass = "";
  accessCode = "";
  /** A tournament's team, from the page's address. */
  teamId = "";
  /** Whether the entry is a bare event number. */
  pswEnable = false;
  askForAccessCode = false;
  isPaidEvent = false;
  error = "";
  emptyFields = "";
  isLoading = false;

  /** Reads the entry. False when it leads to another site. */
  parseEventUrl(): boolean {
    this.eventLink = this.eventLink.trim();
    if (!this.eventLink) return true;
    const { host, eventId, eventPass, accessCode } = readEntry(this.eventLink);
    const { host: platform } = new URL(getAppBaseUrl());
    if (host && host !== location.host && host !== platform) {
      this.error = desktopBridge()
        ? `The app is open for ${platform}, and this link leads to another site. Open it in your browser, or close the app first and start it for that site`
        : "This link leads to another site. Use an invitation link from Vimo";
      return false;
    }
    this.eventId = eventId ?? this.eventId;
    this.eventPass = eventPass ?? this.eventPass;
    if (this.eventLink !== this.#readLink) this.accessCode = accessCode ?? this.accessCode;
    this.#readLink = this.eventLink;
    return true;
  }

  /** Asks the platform whether this person may enter, and enters. */
  protected async verifyAndJoin() {
    if (this.isLoading) return;
    this.isLoading = true;
    this.eventId = inOurDigits(this.eventId);
    this.eventPass = inOurDigits(this.eventPass);
    this.accessCode = inOurDigits(this.accessCode);
    try {
      const { event } = await this.eventRemote.roomJoinVerify(this.eventId, this.eventPass, true, this.accessCode);
      await this.checkPaidStatusAndJoin(event);
    } catch (error) {
      const isLedToSignIn = codeOf(error) === "NOT_INVITED" && (await this.#wasSignedOut());
      if (!this.#life.destroyed && !isLedToSignIn) await this.handleRoomJoinError(error);
    } finally {
      this.isLoading = false;
    }
  }

  /** Whether the platform has taken a user for a guest, as their session has ended elsewhere. */
  async #wasSignedOut() {
    if (!this.appState.CurrentUser) return false;
    await this.userRemote.loadUser().catch(this.eventRemote.handleException);
    return !this.appState.CurrentUser;
  }

  /** What to tell somebody who is signed in with an address that wasn't invited. */
  protected notInvited(email: string) {
    return `Only invited people may enter. Ask the host to invite ${email}`;
  }

  abstract handleRoomJoinError(error: unknown): void | Promise<void>;

  async checkPaidStatusAndJoin(event: EventRecord) {
    const user = this.appState.CurrentUser;
    if (!isPaidEvent(event)) return this.navigateToRoom();
    if (user && user.id === event.userId) {
      sessionStorage.setItem("lseid", this.eventId);
      return this.navigateToRoom();
    }
    if (user && addressesOf(event.presenterInviteList).includes(user.email.toLowerCase())) {
      sessionStorage.setItem("isWebinarPresenter", "true");
      return this.navigateToRoom();
    }
    if (this.accessCode) return this.verifyAccessCodeAndJoin(this.eventId, this.accessCode);
    this.askForCode("This is a paid event. Please enter your Access Code.");
  }

  async verifyAccessCodeAndJoin(eventNumber: string, accessCode: string) {
    let answer;
    try {
      answer = await this.webinarRemote.verifyAccessCode(eventNumber, accessCode);
    } catch (error) {
      this.eventRemote.handleException(error);
      this.error = "Your access code could not be checked. Try again";
      return;
    }
    if (!answer.valid) {
      this.askForCode("Invalid or Expired Access Code.");
      return;
    }
    if (isOn(answer.isPresenter)) sessionStorage.setItem("isWebinarPresenter", "true");
    else sessionStorage.removeItem("isWebinarPresenter");
    await this.navigateToRoom();
  }

  /** Enters the room, unless the user has gone elsewhere meanwhile. */
  async navigateToRoom() {
    if (this.#life.destroyed) return;
    await this.router.navigate(["/room", this.eventId], {
      queryParams: {
        ...(this.eventPass && { pwd: this.eventPass }),
        ...(this.teamId && { tid: this.teamId }),
        ...(this.accessCode && { accessCode: this.accessCode }),
      },
    });
  }

  async goToRegistration() {
    if (!this.eventId) return;
    await this.router.navigate(["/join-paid-event", this.eventId], {
      queryParams: this.eventPass ? { pwd: this.eventPass } : {},
    });
  }

  protected askForCode(notice: string) {
    this.isPaidEvent = true;
    this.askForAccessCode = true;
    this.error = notice;
  }
}
