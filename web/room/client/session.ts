import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { Router } from "@angular/router";
import { Subject } from "rxjs";
import { EventKind, isOn } from "../../../protocol/enumerations.ts";
import { type EventRecord, passcodeInLinks, passcodeOf } from "../../../protocol/event-record.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { NotificationData, NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { leads } from "../../../protocol/room/rules.ts";
import type { PlaceInRoom, PutOutReason } from "../../../protocol/room/session.ts";
import { AppState } from "../../core/app-state.ts";
import { CopyService } from "../../core/copy-service.ts";
import { fullClockLabel } from "../../core/dates/clock-labels.ts";
import { isAndroidWebView, isIOSWebView, isMobileWebBrowser } from "../../core/device.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { invitationText } from "./invitation-text.ts";
import type { LocalPeer } from "./local-peer.ts";
import { RoomSocket } from "./room-socket.ts";
import type { Topic } from "./topic.ts";

export type RoomStatus = "new" | "connecting" | "connected" | "reconnecting" | "closed";

/** Who was in which event. */
export interface Visit {
  eventId: number | null;
  /** Null for a guest. */
  userId: number | null;
}

/** What somebody reads who is sent out of the room, and why, unless it has ended for everyone. */
interface Farewell {
  message: string;
  reason?: PutOutReason;
}

/** Who I am, and in which room. Kept over a lost connection. */
@Service()
export class RoomSession implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #router = inject(Router);
  readonly #copying = inject(CopyService);
  readonly appState = inject(AppState);
  readonly dialog = inject(MatDialog);
  readonly activity = inject(ToastService);

  status: RoomStatus = "new";
  ME_me: LocalPeer | null = null;
  ME_event: EventRecord | null = null;
  _eventId: number | null = null;
  _roomId: string | null = null;
  _peerId = "";
  /** Proves to the room that somebody who comes back was here before. */
  placeSecret = "";
  ME_accessCode: string | null = null;
  ME_inviteLink = "";
  ME_isNewEvent = false;
  isViewOnlyMode = false;
  Event_mode: EventKind = EventKind.Normal;
  isTriviaRunning = false;
  /** The tournament, or null in other events. In a team's room, `ME_event` is the team's. */
  ME_TournamentEvent: EventRecord | null = null;

  /** Whether the page was reloaded during the event. */
  hasReloaded = false;
  /** Whether others watched what this page made before the reload. */
  isAwaited = false;

  /** Whether the device check is shown. */
  isWelcomeScreenVisible = false;
  isEventNotLiveVisible = false;
  /** Whether the event isn't live because everybody has left it. */
  isEventOver = false;
  /** Whether one can come in later, though not now: there is time left, and nobody has ended the event. */
  mayGoOn = false;
  isWelcomePopupVisible = false;
  _joinOrStartEventInProgress = false;
  isLiveJoinRunning = false;

  /** Emits when I am in the room, also after a reconnect. */
  readonly entered = new Subject<void>();
  /** Emits after the computer slept or the browser froze the page: what was sent before isn't sent again by itself. */
  readonly woke = new Subject<void>();
  /** Emits when a host has removed me, or ended the event for everyone. */
  readonly sentAway = new Subject<Farewell>();

  /** Emits when the event is over for everyone, and this page has left the room. */
  readonly ended = new Subject<void>();

  /** Emits when the host has saved the event again. */
  readonly eventChanged = new Subject<NotificationData<"eventChanged">>();

  /** Emits when the host has changed the kind of event. */
  readonly modeChanged = new Subject<EventKind>();

  readonly notifications = {
    eventChanged: (change) => {
      if (this.ME_event) Object.assign(this.ME_event, change);
      this.eventChanged.next(change);
    },
    removePeer: (farewell) => this.sentAway.next(farewell),
    meetingEnded: ({ message }) => {
      this.sentAway.next({ message });
      this.ended.next();
    },
  } satisfies NotificationHandlers;

  serverTime: number | null = null;
  /** Milliseconds that I have spent in the room. */
  joinTime = 0;
  /** Why the room closed, in words for its user. */
  closeMessage: string | null = null;
  /** Why the room has put me out, if it has. */
  closeReason: PutOutReason | null = null;
  /** What the feedback form after a premium webinar needs. */
  postWebinarFeedback: { eventId: number; name: string; accessCode: string; room: string } | null = null;

  readonly isAndroidWebView = isAndroidWebView;
  readonly isIOSWebView = isIOSWebView;

  applySnapshot({ event, eventMode, me, ...roles }: RoomSnapshot) {
    if (event) this.ME_event = event;
    if (eventMode) this.Event_mode = eventMode;
    this.ME_me?.takeOver({ ...roles, ...me } as Partial<PeerRecord>);
  }

  /** The time in the room, as "00:12:07". */
  get timeInRoom() {
    return fullClockLabel(this.joinTime);
  }

  get visit(): Visit {
    return { eventId: this._eventId, userId: this.appState.CurrentUser?.id ?? null };
  }

  /** Whether this visit was mine. A guest may have signed in since. */
  wasMine({ userId }: Visit) {
    return userId === null || userId === this.visit.userId;
  }

  /** Whether I am back in the event of this visit of mine. */
  goesOnWith(visit: Visit) {
    return visit.eventId === this._eventId && this.wasMine(visit);
  }

  /** The number of the room that I am in. In a tournament, a team's. */
  get roomNumber() {
    return this.ME_event?.eventNumber ?? this._roomId ?? "";
  }

  /** The passcode as it is now, whatever the link said. */
  get ME_passcode() {
    return this.ME_event ? passcodeOf(this.ME_event) : "";
  }

  /** The passcode for links. */
  get linkPasscode() {
    return this.ME_event ? passcodeInLinks(this.ME_event) : "";
  }

  /** Sent with calls and files, so that the platform knows who in the room sends them. */
  get placeInRoom(): PlaceInRoom {
    return { eventId: this.roomNumber, peerId: this._peerId, secret: this.placeSecret };
  }

  get socket() {
    return this.#socket.socket;
  }

  /** Whether the event hasn't answered for some seconds. The connection may come back, or be lost. */
  get isSilent() {
    return this.#socket.isSilent;
  }

  get isHost() {
    return this.ME_me?.isHost ?? false;
  }

  get isHostOrCoHost() {
    return leads(this.ME_me);
  }

  get isGamingTournamentEvent() {
    return this.ME_TournamentEvent !== null;
  }

  /** Whether everybody plays trivia alone. */
  get TS_isCampusTriviaMode() {
    return isOn(this.ME_event?.isCampusTriviaMode);
  }

  isMobileBrowser() {
    return isMobileWebBrowser || this.isAndroidWebView || this.isIOSWebView;
  }

  isMobileWebBrowser() {
    return isMobileWebBrowser;
  }

  /** Whether to skip the device check: a studio's programme can't wait for it after a reload. */
  shouldBypassWelcomeScreen() {
    const isAwaited = this.isAwaited || (this.Event_mode === EventKind.Studio && this.hasReloaded);
    return this.isMobileBrowser() || this.Event_mode === EventKind.Webinar || isAwaited;
  }

  async ME_copyLink() {
    await this.#copying.copy(this.ME_inviteLink, "Link Copied To Clipboard.");
  }

  /** Copies name, time, link and message together. */
  async copyInvitation() {
    if (!this.ME_event) return;
    await this.#copying.copy(invitationText(this.ME_event, this.ME_inviteLink), "Copied to clipboard");
  }

  async ME_copyRoomId() {
    await this.#copying.copy(this._roomId ?? "", "Event ID Copied To Clipboard.");
  }

  async ME_copyRoomPass() {
    await this.#copying.copy(this.ME_passcode, "Event Passcode Copied To Clipboard.");
  }

  async navigateToDashboard() {
    if (isMobileWebBrowser) this.appState.lastSerachValue = "/dashboard";
    await this.#router.navigateByUrl(isMobileWebBrowser ? "/downloadMobileApp" : "/dashboard");
  }

  /** Logs a failure that the user knows of, or didn't ask for. That of a press is left to `Failures`, or told here. */
  handleError(error: unknown) {
    console.error("[room]", error);
  }
}
