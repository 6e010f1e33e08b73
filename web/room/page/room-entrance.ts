/*
 * Takes a visitor from an address to a started room client, or to the join page if a name or a
 * suitable device is missing. The order of steps matters: verifying the room yields the event
 * record, which decides whether an access code is needed, which room mode applies and whether
 * feedback is asked for afterwards. The page title follows the event's name, both here and on
 * later changes.
 */
import { inject, Service } from "@angular/core";
import { Title } from "@angular/platform-browser";
import { Router } from "@angular/router";
import { EventKind } from "../../../protocol/enumerations.ts";
import { roomModeOf } from "../../../protocol/event-kinds.ts";
import { addressesOf, type EventRecord, isPaidEvent, isPremiumWebinar } from "../../../protocol/event-record.ts";
import { AppState } from "../../core/app-state.ts";
import { canMeet } from "../../core/device.ts";
import { invitationOf } from "../../core/navigation/invitation.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { RoomError } from "../../core/rest/remote.ts";
import { WebinarRemote } from "../../core/rest/webinar-remote.ts";
import { keptPlace } from "../client/place-kept.ts";
import { RoomClient } from "../room-client.ts";

/** What a room's address says. */
export interface RoomAddress {
  roomId: string;
  passcode?: string | undefined;
  accessCode?: string | undefined;
  isViewOnlyMode: boolean;
  /** The team of a tournament. */
  teamId?: string | undefined;
}

/** Leads from the room's address to the start of the room client. */
@Service()
export class RoomEntrance {
  readonly #appState = inject(AppState);
  readonly #eventRemote = inject(EventRemote);
  readonly #webinarRemote = inject(WebinarRemote);
  readonly #room = inject(RoomClient);
  readonly #title = inject(Title);
  readonly #router = inject(Router);

  constructor() {
    this.#room.eventChanged.subscribe(() => this.#title.setTitle(this.#room.ME_event?.eventName ?? ""));
  }

  /** Enters the event, unless the user has left meanwhile. Rejects when that isn't possible. */
  async enter({ roomId, passcode, accessCode, isViewOnlyMode, teamId }: RoomAddress, hasLeft: () => boolean) {
    const user = this.#appState.CurrentUser;
    // With `||`, an empty stored name also falls back to the account's first name.
    const displayName = sessionStorage.getItem("peerName") || user?.firstName;
    if (!displayName || !canMeet()) {
      await this.toInvitation();
      return;
    }
    // A guest never counts as having a new event, even if the stored id matches.
    const isNewEvent = user !== null && sessionStorage.getItem("lseid") === roomId;
    const { event } = await this.#eventRemote.roomJoinVerify(roomId, passcode, false, accessCode, keptPlace(roomId));
    this.#appState.pathAfterSignIn = null; // signing in later mustn't lead to this event
    const isMine = user !== null && event.userId === user.id;
    // The owner and invited presenters get into a paid event without a code. For everybody else a
    // failed check throws, so the room client isn't started.
    if (isPaidEvent(event) && !isMine && !this.#isPresenter(event)) await this.#checkAccessCode(roomId, accessCode);
    // The requests above take time. Without this, a user who has gone elsewhere meanwhile would
    // still be put into the room.
    if (hasLeft()) return;
    if (event.eventName) this.#title.setTitle(event.eventName);
    this.#room.isWelcomeScreenVisible = false;
    await this.#room.init({
      event,
      displayName,
      isNewEvent,
      isViewOnlyMode: isViewOnlyMode && roomModeOf(event) === EventKind.WatchParty,
      accessCode: accessCode ?? null,
      teamId: teamId ?? null,
    });
    // Owners aren't asked about their own webinar. As an event without an id is ruled out here,
    // the `?? 0` below only satisfies the type. In all other cases null replaces what an earlier
    // event may have left.
    const isAsked = isPremiumWebinar(event) && event.eventId !== undefined && !isMine;
    this.#room.postWebinarFeedback = isAsked
      ? { eventId: event.eventId ?? 0, name: displayName, accessCode: accessCode ?? "", room: roomId }
      : null;
  }

  /** Leads to the join page, which asks for a name and tells of unsuitable browsers and ended events. */
  toInvitation() {
    return this.#router.navigateByUrl(invitationOf(this.#router.url), { replaceUrl: true });
  }

  async #checkAccessCode(roomId: string, accessCode = "") {
    // An empty code fails at once, without a request.
    const isValid = accessCode !== "" && (await this.#webinarRemote.verifyAccessCode(roomId, accessCode)).valid;
    if (!isValid) throw new RoomError("This event needs a valid access code");
  }

  #isPresenter(event: EventRecord) {
    const email = this.#appState.CurrentUser?.email?.toLowerCase();
    // Without a signed-in user or an email address there is nothing to compare, so the answer is
    // no.
    return email !== undefined && addressesOf(event.presenterInviteList).includes(email);
  }
}
