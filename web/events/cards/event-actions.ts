import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { Router } from "@angular/router";
import { firstValueFrom } from "rxjs";
import { EventKind, isOn } from "../../../protocol/enumerations.ts";
import { addressesOf, type EventRecord, isPremiumWebinar, isTournament } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { CopyService } from "../../core/copy-service.ts";
import { clock } from "../../core/dates/clock.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { opensBesideEvent } from "../../core/navigation/beside-event.ts";
import { getAppBaseUrl } from "../../core/navigation/landing.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { refundText } from "../../core/refunds.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { eventKindOf } from "../../../protocol/event-kinds.ts";
import { EventDialogs } from "../create/event-dialogs.ts";
import { type EventAddress, publicLink, roomAddress } from "./event-links.ts";
import { lifeOf } from "./event-times.ts";
import type { PreviewResult } from "./preview-event-dialog.ts";

/** What can be done with an event, wherever it is listed. */
@Service()
export class EventActions {
  readonly #appState = inject(AppState);
  readonly #copying = inject(CopyService);
  readonly #dialog = inject(MatDialog);
  readonly #eventDialogs = inject(EventDialogs);
  readonly #eventRemote = inject(EventRemote);
  readonly #router = inject(Router);
  readonly #toast = inject(ToastService);

  copy(event: EventRecord) {
    return this.#copying.copy(publicLink(getAppBaseUrl(), event), "Link copied successfully");
  }

  isEventExpired = (event: EventRecord) => lifeOf(event, clock.now()) === "over";

  /** Starts an own event, at any time before its end. The host of a premium webinar looks at it once more. */
  async startEvent(event: EventRecord) {
    if (this.isEventExpired(event)) this.tellEnded();
    else if (!isPremiumWebinar(event) || (await this.#goesLive(event))) await this.proceedToRoom(event);
  }

  async proceedToRoom(event: EventRecord) {
    sessionStorage.setItem("lseid", event.eventNumber ?? "");
    await this.#enter(roomAddress(event));
  }

  /** Enters another host's webinar with the code that the registration brought. */
  async joinAsAttendee(event: EventRecord) {
    const { path, queryParams } = roomAddress(event);
    await this.#enter({ path, queryParams: { ...queryParams, accessCode: event.attendeeAccessCode } });
  }

  /** Joins an event that one is invited to. */
  async joinEvent(event: EventRecord) {
    if (!isOn(event.isPaid) || this.isInvitedPresenter(event)) await this.#enter(roomAddress(event));
    else if (event.attendeeAccessCode) await this.joinAsAttendee(event);
    else await this.openJoinDialog(publicLink(getAppBaseUrl(), { ...event, isPaid: false }));
  }

  /** Plays only the film, unseen by the others. */
  async watchSolo(event: EventRecord) {
    const { path, queryParams } = roomAddress(event);
    await this.#enter({ path: path.replace("/room/", "/viewWatchParty/"), queryParams });
  }

  /** Opens the join dialog. Without a link it asks for one. */
  async openJoinDialog(eventLink?: string) {
    const { JoinNewEventDialog } = await import("../join/join-new-event-dialog.ts");
    openOnce(this.#dialog, JoinNewEventDialog, {
      id: "join-event",
      width: "33.25rem",
      height: "auto",
      disableClose: true,
      data: eventLink ? { eventLink } : null,
    });
  }

  isInvitedPresenter({ presenterInviteList }: EventRecord) {
    const email = this.#appState.CurrentUser?.email.toLowerCase();
    return !!email && addressesOf(presenterInviteList).includes(email);
  }

  /** Whether the user has only registered for it: then they can join, but manage nothing. */
  isAttendeeCard = (event: EventRecord) =>
    !!event.attendeeAccessCode && isOn(event.isWebinarMode) && event.userId !== this.#appState.CurrentUser?.id;

  async editReScheduleEvent(event: EventRecord, kind: "normal" | "reSchedule" = "normal") {
    if (isPremiumWebinar(event)) return this.#openWizard(event, kind === "reSchedule");
    const type = kind === "reSchedule" ? kind : undefined;
    // A rapid event starts at once, so its form has no field for another day.
    const form = type && eventKindOf(event) === EventKind.Rapid ? EventKind.Schedule : eventKindOf(event);
    await this.#eventDialogs.open(form, { eventid: event.eventId ?? 0, type });
    this.#eventRemote.dialogClosed();
  }

  /** Deletes an event after a question. True when it is gone. */
  async deleteEvent(event: EventRecord) {
    const name = isTournament(event) ? "tournament" : isPremiumWebinar(event) ? "premiumWebinar" : "event";
    if (!event.eventId || !(await saysYes(this.#dialog, DeleteConfirmationDialog, { name }))) return false;
    let refunds;
    try {
      ({ refunds } = await this.#eventRemote.deleteMyEventById(event.eventId));
    } catch (error) {
      this.#toast.toast(reasonOf(error, "The event could not be deleted. Try again"), ToastKind.Danger, 3000);
      return false;
    }
    this.#eventRemote.dialogClosed();
    if (refunds) this.#toast.toast(refundText(refunds), ToastKind.Warning, 15_000);
    else this.#toast.toast("Deleted successfully.", ToastKind.Danger, 3000);
    return true;
  }

  /** Shows who was at a past event. */
  async openLog(event: EventRecord) {
    const { PeerLogsDialog } = await import("../people/peer-logs-dialog.ts");
    openOnce(this.#dialog, PeerLogsDialog, { id: "peer-logs", width: "62rem", data: event });
  }

  /** Shows who asks to come to a private event. */
  async openWatchPartyRsvp(event: EventRecord) {
    const { WatchPartyRsvp } = await import("../people/watch-party-rsvp.ts");
    openOnce(this.#dialog, WatchPartyRsvp, { id: "rsvp-replies", width: "44rem", data: event });
  }

  /** Shows the people of a premium webinar. */
  viewRegistrations = (event: EventRecord) => this.#openWizard(event, false, "registrations-only");
  /** Shows what people said about a premium webinar. */
  viewFeedbackResponses = (event: EventRecord) => this.#openWizard(event, false, "feedback-responses-only");

  tellEnded() {
    this.#toast.toast("This event has already ended.", ToastKind.Info, 3000);
  }

  async #goesLive(event: EventRecord) {
    const { PreviewEventDialog } = await import("./preview-event-dialog.ts");
    const preview = openOnce<EventRecord, PreviewResult>(this.#dialog, PreviewEventDialog, {
      id: "webinar-preview",
      width: "900px",
      disableClose: true,
      data: event,
    });
    const result = await firstValueFrom(preview.afterClosed());
    if (result === "manage") await this.#openWizard(event, false);
    return result === "live";
  }

  /** Opens a premium webinar, to be changed or copied. With `view`, only one of its tabs shows. */
  async #openWizard({ eventId = 0 }: EventRecord, isCopy: boolean, view: string | null = null) {
    const page = isCopy
      ? this.#router.createUrlTree(["/paid-webinar-create"], { queryParams: { cloneFrom: eventId } })
      : this.#router.createUrlTree(["/paid-webinar/manage", eventId], { queryParams: { view } });
    if (opensBesideEvent(this.#router, page)) return;
    this.#dialog.closeAll();
    await this.#router.navigateByUrl(page);
  }

  async #enter({ path, queryParams }: EventAddress) {
    if (this.#appState.CurrentUser) sessionStorage.removeItem("peerName"); // a guest's name, typed for another event
    await this.#router.navigate([path], { queryParams });
  }
}
