import { inject, NgZone, Service } from "@angular/core";
import { Router } from "@angular/router";
import { EventKind, GroupLayout } from "../../protocol/enumerations.ts";
import { roomModeOf } from "../../protocol/event-kinds.ts";
import { type EventRecord, isTournament } from "../../protocol/event-record.ts";
import { isOutside } from "../../protocol/room/rules.ts";
import type { ConnectionQuery, PutOutReason } from "../../protocol/room/session.ts";
import { asks } from "../core/dialogs/asks.ts";
import { tellOfEvent } from "../core/navigation/in-event.ts";
import { getAppBaseUrl } from "../core/navigation/landing.ts";
import { refusalOf, RoomError } from "../core/rest/remote.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind } from "../core/toasts/toast-service.ts";
import { windowSecret } from "../core/window-secret.ts";
import { NotesState } from "../webinar/notes/notes-state.ts";
import { AudioModes } from "./client/audio-modes.ts";
import { compose } from "./client/compose.ts";
import { GroupSharing } from "./client/group-sharing.ts";
import { GroupSwitches } from "./client/group-switches.ts";
import { LocalPeer } from "./client/local-peer.ts";
import { forgetPlace, keepPlace, keptPlace } from "./client/place-kept.ts";
import { Restrictions } from "./client/restrictions.ts";
import { RoomSocket } from "./client/room-socket.ts";
import { RoomTopics } from "./client/room-topics.ts";
import { newShortId } from "./client/short-id.ts";
import { Stay } from "./client/stay.ts";
import { topics } from "./topic-list.ts";

export interface RoomStart {
  event: EventRecord;
  displayName: string;
  /** Whether I want to start the event. The room checks that. */
  isNewEvent: boolean;
  isViewOnlyMode?: boolean;
  accessCode?: string | null;
  /** The team of a tournament whose room is entered at once. */
  teamId?: string | null;
}

const notLive = "NOT_LIVE";
const hostPause = 3000;
/** Milliseconds after which people on the way in are told that nobody answers. The page goes on trying. */
const linePatience = 10_000;
const rejoinPause = 2000;
const mostRejoins = 15;
/** Milliseconds of sleep after which people don't expect to be seen at once. */
const longestNap = 180_000;
const answerPatience = 2000;
/** Refusals after which the event is over for whoever was inside. */
const lasting = [notLive, "NO_EVENT"];
/** Who gets the form after a webinar though they were put out. It needs a valid code, and the page that is left last. */
const maySayHowItWas: Record<PutOutReason, boolean> = {
  REMOVED: true,
  REJECTED: false,
  ELSEWHERE: false,
  SIGNED_OUT: true,
  PARTY_OVER: true,
  FLOODING: true,
};

/**
 * The room of this window, with the members of all its topics. Here is only how a room is entered, joined again after a
 * lost connection, and left.
 */
@Service()
export class RoomClient extends compose(...topics) {
  readonly #socket = inject(RoomSocket);
  readonly #topics = inject(RoomTopics);
  readonly #stay = inject(Stay);
  readonly #notes = inject(NotesState);
  readonly #router = inject(Router);
  readonly #zone = inject(NgZone);
  readonly #hostSettings = [inject(GroupSwitches), inject(GroupSharing), inject(Restrictions), inject(AudioModes)];
  #clock: ReturnType<typeof setInterval> | undefined;
  /** Whether to join as soon as there is a connection: after a lost one, or if the user was faster than the line. */
  #joinsWhenConnected = false;
  #rejoins = 0;
  /** When this page last ran. */
  #ranAt = 0;

  constructor() {
    super();
    this.#topics.all = topics.map((topic) => inject<object>(topic));
    document.addEventListener("visibilitychange", () => this.#keepWhileHidden());
    tellOfEvent(() => this.#isInside && this.appState.CurrentUser !== null);
    this.eventChanged.subscribe(({ layout = this.layout }) => {
      this.layout = layout;
      this.#showInviteLink();
    });
    this.sentAway.subscribe(({ message, reason = null }) => {
      if (this._tournamentTeamId) {
        this._tournamentTeamId = null; // back to the teams, as the tournament goes on
        this.activity.toast(escapeMarkup(message), ToastKind.Info, 5000);
        return;
      }
      if (reason && !maySayHowItWas[reason]) this.postWebinarFeedback = null;
      this.closeMessage = message;
      this.closeReason = reason;
      this.dialog.closeAll(); // dialogs were about the room
      this.close();
    });
  }

  /** Starts the room, for the room page. Rejects with words for the user when the event can't be entered. */
  async init({ event, displayName, isNewEvent, isViewOnlyMode = false, accessCode = null, teamId = null }: RoomStart) {
    const roomId = event.eventNumber ?? "";
    const place = keptPlace(roomId);
    const isOther = !this.appState.CurrentUser && place?.name !== undefined && place.name !== displayName;
    const kept = isOther ? null : place; // another guest in this window gets a place of their own
    this.close();
    if (kept) keepPlace(kept); // until I am inside, as the device check can be reloaded, too
    this.#topics.restore(kept?.kept ?? {});
    if (kept && Date.now() - kept.at > longestNap) {
      this.initialMicStatus = this.initialWebcamStatus = false;
      this.woke.next();
    }
    const isMine = event.userId !== undefined && event.userId === this.appState.CurrentUser?.id;
    this.hasReloaded = kept !== null;
    this.isAwaited = kept?.isBroadcaster ?? false;
    this._peerId = kept?.peerId ?? newShortId();
    this.placeSecret = kept?.secret ?? windowSecret();
    this._roomId = roomId;
    this._eventId = event.eventId ?? null;
    this.ME_event = event;
    this.ME_me = new LocalPeer(this._peerId, displayName);
    this.ME_isNewEvent = isNewEvent || isMine;
    this.isViewOnlyMode = isViewOnlyMode;
    this.ME_accessCode = accessCode;
    this.ME_TournamentEvent = isTournament(event) ? event : null;
    this._tournamentTeamId = this.ME_TournamentEvent && (this._tournamentTeamId ?? teamId);
    this.#showInviteLink();
    this.Event_mode = roomModeOf(event);
    this.layout = event.layout ?? GroupLayout.Square;
    this.closeMessage = this.closeReason = null;
    this.isWelcomeScreenVisible = this.isEventNotLiveVisible = this.isWelcomePopupVisible = false;
    this.isEventOver = this.mayGoOn = this.isLineMissing = false;
    void this._updateDevices();
    await this.beginEvent_SetSocket();
  }

  /** Whether nobody answers on the way in. Some networks let pages through, and no events. */
  isLineMissing = false;

  /** Connects, and then shows what comes before the room: the device check, or that the event isn't live. */
  async beginEvent_SetSocket() {
    this.status = "connecting";
    const query: ConnectionQuery = {
      roomId: this._roomId ?? "",
      peerId: this._peerId,
      passcode: this.linkPasscode,
      accessCode: this.ME_accessCode ?? "",
    };
    const socket = this.#socket.open(this.appState.RestUrl, query, () => this.appState.JWT || null);
    let isHeard = false;
    this.#stay.after(linePatience, () => (this.isLineMissing = !isHeard));
    await new Promise<void>((connected, refused) => {
      socket.once("connect", connected);
      socket.on("connect_error", (error) => {
        if (socket.active) return; // it goes on trying
        refused(new RoomError(error.message));
        if (this.#isInside) this.#zone.run(() => this.#learnOfEnd(error.message));
        else this.status = "closed";
      });
    });
    isHeard = true;
    this.isLineMissing = false;
    socket.on("disconnect", (reason) => this.#zone.run(() => this.#lost(reason)));
    socket.on("connect", () => {
      this.#lookAtPress();
      if (this.#joinsWhenConnected) void this.#zone.run(() => this.joinOrStartEvent());
    });
    await this.#chooseEntrance();
  }

  /** Joins the room, also after a lost connection. Never rejects, but tells the user what went wrong. */
  async joinOrStartEvent() {
    if (this._joinOrStartEventInProgress) return;
    this.#lookAtClock();
    this.#joinsWhenConnected = !this.socket?.connected;
    if (this.#joinsWhenConnected) {
      this.#lookAtPress();
      return;
    }
    this._joinOrStartEventInProgress = true;
    const { signal } = this.#stay;
    try {
      this.prepareForLiveJoin();
      await this.reconnectEvent();
      if (this.isGamingTournamentEvent && !(await this.takePlaceInTeam())) {
        this.#topics.forget(); // the team's room may have ended
        await this.loadTournamentHomeScreen();
      } else {
        await this.beginEvent_LoadTransports();
        await (this.isViewOnlyMode ? this.beginEvent_SoloMode() : this.beginEvent_LoadPeers());
      }
      if (!signal.aborted) this.#joined();
    } catch (error) {
      if (!signal.aborted) void this.#notJoined(error);
    } finally {
      this._joinOrStartEventInProgress = this.isLiveJoinRunning = false;
    }
    // The connection was lost on the way in, and is back by now.
    if (this.#joinsWhenConnected && this.socket?.connected) await this.joinOrStartEvent();
  }

  /** Enters a team's room from the list of teams. */
  async joinTeamInTournament(teamId: string) {
    if (this._joinOrStartEventInProgress) return; // the first press counts
    this._tournamentTeamId = teamId;
    await this.joinOrStartEvent();
  }

  /** Returns to the teams, with microphone and camera as they are. */
  async leaveTheater() {
    const { _tournamentTeamId: teamId } = this;
    if (!teamId) return;
    const tournament = await this.#socket.request("leaveTheater", { teamId });
    this.closeAndClear();
    this.#topics.forget();
    this.ME_TournamentEvent = tournament;
    await this.loadTournamentHomeScreen();
    this.#showInviteLink();
  }

  /** Leaves the room. Who I was and why it closed is kept for the screens that follow. */
  close() {
    this.#joinsWhenConnected = false;
    this.#rejoins = 0;
    this.status = "closed";
    this.#socket.close();
    this.dialog.closeAll();
    this.closeAndClear();
    this.initialMicStatus = this.initialWebcamStatus = false;
    this.#topics.forget();
    forgetPlace();
    this.keepShare(); // clears what was kept
    this.keepPresentation();
    clearInterval(this.#clock);
    this.#clock = undefined;
    this.joinTime = 0;
  }

  /** Whether there are notes, transcripts, summaries or votes of the event that I left, which only I have. */
  get isAnythingLeft() {
    return this.#notes.notesLeft !== null || this.transcriptsLeft !== null || this.pollsLeft !== null;
  }

  /** Forgets the room, except who I am and what is open, which is needed to join again. */
  closeAndClear() {
    this.#stay.end();
    this.#topics.clear();
  }

  ME_clearMeData() {
    this.ME_me = null;
    this.ME_accessCode = null;
    this.ME_inviteLink = "";
  }

  Event_clearEventData() {
    this.Event_mode = EventKind.Normal;
    for (const topic of this.#hostSettings) topic.clear();
    this.Event_isBreakoutRoomEnabled = false;
    this.Event_isLockUnlockGroupEnabled = true;
  }

  /** Ends the event or, among its teams, the tournament. If that is refused or unanswered, I stay. */
  async endMeeting() {
    await this.#socket.request(this.leadsTournament ? "endTournament" : "endMeeting");
    if (this._tournamentTeamId) {
      this._tournamentTeamId = null; // back to all teams when the room closes
      return;
    }
    this.close();
    if (this.isAnythingLeft) return; // stays here, so that it can be saved
    await this.#router.navigateByUrl("/dashboard", { replaceUrl: true });
  }

  async #chooseEntrance() {
    const refusal = await this.#askAtDoor();
    const { code, message = "", startTime, endTime } = refusalOf(refusal);
    const isNotLive = message === notLive;
    if (this.ME_event && typeof startTime === "number" && typeof endTime === "number")
      Object.assign(this.ME_event, { startTime, endTime }); // its host may have moved it
    const isOpen = !refusal || (isNotLive && this.ME_isNewEvent);
    if (this.isViewOnlyMode || (isOpen && this.shouldBypassWelcomeScreen())) return this.joinOrStartEvent();
    if (isOpen) {
      this.isEventNotLiveVisible = false;
      this.isWelcomeScreenVisible = true;
    } else if (isNotLive) this.#waitForHost();
    else if (code === "NO_EVENT" && this.isEventNotLiveVisible) {
      this.postWebinarFeedback = null; // nobody has seen it
      this.mayGoOn = false;
      this.sentAway.next({ message });
    } else if (this.isMobileBrowser()) return this.joinOrStartEvent();
    else throw refusal;
  }

  /** Asks whether the event is live. Resolves with why I can't come in, or null. */
  async #askAtDoor() {
    const refusal = await this.#socket.request("getRoomStatus").then(
      () => null,
      (error: unknown) => error,
    );
    const { code, message } = refusalOf(refusal);
    if (!refusal || message === notLive) {
      this.isEventOver = code === "ENDED" || code === "DESERTED";
      this.mayGoOn = refusal !== null && code !== "ENDED";
    }
    return refusal;
  }

  #waitForHost() {
    this.isEventNotLiveVisible = true;
    this.status = "connected";
    const { signal } = this.#stay;
    this.#stay.after(hostPause, () => {
      this.#chooseEntrance().catch(() => signal.aborted || this.#waitForHost());
    });
  }

  /** Whether Join was pressed without a connection, and is done when that is back. */
  get awaitsLine() {
    return this.#joinsWhenConnected && !this.#isInside;
  }

  /** Joins nobody who pressed Join without a connection and then closed the laptop. Looks each second. */
  #lookAtPress() {
    if (!this.awaitsLine) return;
    const hasSlept = Date.now() - this.#ranAt > longestNap;
    this.#ranAt = Date.now();
    if (hasSlept && !this.isViewOnlyMode && !this.shouldBypassWelcomeScreen()) {
      this.#joinsWhenConnected = false;
      this.isWelcomeScreenVisible = true;
      return;
    }
    if (hasSlept) this.initialMicStatus = this.initialWebcamStatus = false;
    this.#stay.after(1000, () => this.#lookAtPress());
  }

  get #isInside() {
    return this.#clock !== undefined;
  }

  #joined() {
    const isFirstTime = this.status !== "reconnecting";
    this.status = "connected";
    this.mayGoOn = false; // a host comes in before the event is live
    this.#rejoins = 0;
    this.#startClock();
    this.#keepWhileHidden();
    this.#showInviteLink();
    if (this.isTournamentScreenVisible) return;
    const isGreetedInLobby = isOutside(this.ME_me, this.GS_myGroupId, this.ME_lockLobby);
    if (isFirstTime) this.isWelcomePopupVisible = !isGreetedInLobby && !this.isMobileWebBrowser();
    else if (this.ME_event && !this.isGamingTournamentEvent) this.eventChanged.next(this.ME_event); // it may have changed
    void this.resumeShare();
    void this.resumePresentation();
    void this.getAllGroups();
    this.entered.next();
  }

  async #notJoined(error: unknown) {
    this.handleError(error);
    const wasInside = this.status === "reconnecting";
    this.closeAndClear();
    if (error instanceof RoomError && error.message === notLive && !wasInside) {
      this.#waitForHost();
      return;
    }
    if (error instanceof RoomError && error.errorCode === "LOBBY") {
      this.activity.toast(error.message, ToastKind.Info, 5000);
      await this.#router.navigateByUrl(this.#router.url.replace("/viewWatchParty/", "/room/"), { replaceUrl: true });
      return;
    }
    if (error instanceof RoomError && error.errorCode === "REMOVED") {
      this._tournamentTeamId = null;
      this.sentAway.next({ message: error.message, reason: "REMOVED" });
      return;
    }
    if (wasInside && error instanceof RoomError && lasting.includes(error.errorCode ?? "")) {
      const isNotLive = error.errorCode === notLive;
      if (isNotLive) await this.#askAtDoor();
      if (this.status !== "reconnecting") return; // they have left meanwhile
      const end = this.mayGoOn ? "Everybody has left this event." : "This event has ended.";
      this.#learnOfEnd(isNotLive ? end : error.message);
      return;
    }
    // The room may still be starting again.
    if (wasInside && this.#rejoins++ < mostRejoins) {
      this.#stay.after(rejoinPause, () => void this.joinOrStartEvent());
      return;
    }
    const wantsAgain = await asks(this.dialog, {
      headerMessage: "You could not join the event",
      descriptionMessage: error instanceof RoomError ? error.message : "Something went wrong on the way in.",
      yesOptionMessage: "Try again",
      noOptionMessage: "Leave",
    });
    if (wantsAgain) return this.joinOrStartEvent();
    this.close();
    if (!wasInside || !this.isAnythingLeft) await this.#router.navigateByUrl("/", { replaceUrl: true });
  }

  #showInviteLink() {
    const { linkPasscode: pwd, _tournamentTeamId: tid } = this;
    const query = new URLSearchParams({ ...(pwd && { pwd }), ...(tid && { tid }) }).toString();
    this.ME_inviteLink = `${getAppBaseUrl()}/home/${this._roomId ?? ""}${query && "?"}${query}`;
  }

  /** Tells that the event ended while I was away. */
  #learnOfEnd(message: string) {
    this._tournamentTeamId = null;
    this.#topics.notify("meetingEnded", { message });
  }

  #startClock() {
    if (this.#clock) return;
    this.#ranAt = Date.now();
    this.#clock = setInterval(() => {
      this.joinTime += 1000;
      void this.#tick();
    }, 1000);
  }

  get #hasSlept() {
    return this.#isInside && Date.now() - this.#ranAt > longestNap;
  }

  /** Finds out whether the page slept. If the room still answers, only the clock was set forward. */
  async #tick() {
    if (this.#hasSlept && this.status === "connected" && (await this.#isHeard())) this.#ranAt = Date.now();
    this.#lookAtClock();
  }

  #isHeard() {
    const answer = this.#socket.attempt("getServerTime").then((reply) => reply !== null);
    const silence = new Promise<boolean>((end) => setTimeout(end, answerPatience, false));
    return Promise.race([answer, silence]);
  }

  /** Notices a sleep. Called each second, and when the connection is lost or back, as any may come first. */
  #lookAtClock() {
    const hasSlept = this.#hasSlept;
    this.#ranAt = Date.now();
    if (!hasSlept) return;
    const isConnected = this.status === "connected";
    if (isConnected) this.#stepOut();
    if (this.initialMicStatus || this.initialWebcamStatus)
      this.activity.toast("You were away, so your microphone and camera are off.", ToastKind.Warning, 15_000);
    this.initialMicStatus = this.initialWebcamStatus = false;
    this.woke.next();
    this.#keepPlace();
    if (isConnected) this.#socket.startAnew();
  }

  /** Keeps the place while the page is hidden, as phones drop such a page from memory and load it again later. */
  #keepWhileHidden() {
    if (!this.#isInside || this.status !== "connected") return;
    if (document.hidden) this.#keepPlace();
    else forgetPlace(); // otherwise a copy of this window would take it
  }

  /** Lets me come in again with my place, which a copy of this window has. Those with an access code get a new one. */
  keepOwnPlace() {
    if (!this.ME_accessCode) this.#keepPlace();
  }

  /** Keeps what a reload needs. */
  #keepPlace() {
    const { _roomId: roomId, _peerId: peerId, placeSecret: secret, ME_me: me } = this;
    const isBroadcaster = me?.isCricketStudioBroadcaster ?? false;
    const place = { roomId: roomId ?? "", peerId, secret, isBroadcaster, ...(me && { name: me.displayName }) };
    keepPlace({ ...place, kept: this.#topics.keep(), at: Date.now() });
  }

  /** Handles a lost connection. It comes back by itself, and I return with the same place and devices. */
  #lost(reason: string) {
    if (this.#isInside) this.#lookAtClock();
    if (this.#isInside || this._joinOrStartEventInProgress) this.#stepOut();
    this.#lookAtPress();
    if (reason === "io server disconnect") this.socket?.connect(); // it doesn't after this reason alone
  }

  #stepOut() {
    if (this.status === "connected") {
      this.keepShare();
      this.keepPresentation();
    }
    if (this.#isInside) {
      this.#keepPlace();
      this.status = "reconnecting";
    }
    this.#joinsWhenConnected = true;
    this.closeAndClear();
  }
}
