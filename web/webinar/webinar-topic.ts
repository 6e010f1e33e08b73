/*
 * Keeps what each person may do in step with the host's switches and the roles in the room.
 * Notifications, snapshots and the host's own toggles write the switches into WebinarService, and
 * then #followRoles works out all permissions afresh, hides what is not allowed and stops my
 * devices if need be. Beside that it tracks speakers who lost the connection, in the service's
 * missing map, and holds their place in the presentation for a while.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../protocol/enumerations.ts";
import {
  hasCamera,
  hasMicrophone,
  switchOf,
  type SwitchRequest,
  switchRequests,
} from "../../protocol/room/audience.ts";
import type { PeerRecord } from "../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { isPanelist } from "../../protocol/room/rules.ts";
import { ChatService, type ChatTab } from "../chat/chat-service.ts";
import { Camera } from "../room/client/camera.ts";
import { Microphone } from "../room/client/microphone.ts";
import { Peers } from "../room/client/peers.ts";
import { Presentation } from "../room/client/presentation.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { ScreenShare } from "../room/client/screen-share.ts";
import { RoomSession } from "../room/client/session.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import { WebinarService } from "./webinar-service.ts";

/** Milliseconds to wait for somebody who is back to present again. */
const patience = 5000;
const minute = 60_000;

/** Follows the host's switches and everybody's roles, and what each person may do by them. */
@Service()
export class WebinarTopic implements Topic {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #microphone = inject(Microphone);
  readonly #camera = inject(Camera);
  readonly #presentation = inject(Presentation);
  readonly #share = inject(ScreenShare);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #topics = inject(RoomTopics);
  readonly #webinar = inject(WebinarService);
  readonly #panel = inject(SidePanel);
  readonly #chat = inject(ChatService);

  /**
   * The switches' handlers are made from the list of request names, so a new switch needs an entry
   * there and in switchOf, and none here. The role notices ignore their content and work
   * everything out from the session and the peers.
   */
  readonly notifications: NotificationHandlers = {
    ...Object.fromEntries(switchRequests.map((name) => [name, (on: boolean) => this.#turned(name, on)])),
    newPeer: () => this.#followRoles(),
    setPresentertStatus: () => this.#followRoles(),
    peerPresenterStatusChanged: () => this.#followRoles(),
    setCoHostStatus: () => this.#followRoles(),
    peerCoHostStatusChanged: () => this.#followRoles(),
    presenterAway: ({ peerId, isAway }) => {
      const peer = this.#peers.peerOf(peerId);
      if (isAway && peer) this.#miss(peer);
      if (isAway) return;
      // Removed before the wait starts, so that the check after it can tell a second loss. If
      // somebody is back at 0 seconds and away again at 3, the map has them at 5 and the wait goes
      // on.
      this.#webinar.missing.delete(peerId);
      this.#stay.after(patience, () => {
        const isAwayAgain = this.#webinar.missing.has(peerId);
        if (!isAwayAgain) this.#presentation.stopAwaitingPresenter(peerId);
      });
    },
    // This person has left for good, so there is no patience as there is for one who is back.
    peerClosed: ({ peerId }) => {
      this.#followRoles();
      this.#webinar.missing.delete(peerId);
      this.#presentation.stopAwaitingPresenter(peerId);
    },
    WEBINAR_TIME_WARNING: ({ message, minutesLeft }) => {
      Object.assign(this.#webinar, {
        WN_showWarning: true,
        WN_warningMessage: message,
        WN_minutesLeft: minutesLeft,
      });
      // By then its words aren't true any more, unless there are new ones.
      this.#stay.after(minute, () => {
        // If a warning of 10 minutes is followed by one of 5 within the minute, the first timer
        // finds 5 and leaves it alone. The second timer hides it.
        if (this.#webinar.WN_minutesLeft === minutesLeft) this.#webinar.WN_showWarning = false;
      });
    },
  };

  applySnapshot({ webinarSwitches }: RoomSnapshot) {
    // The switches come first, because #followRoles at the end reads them.
    Object.assign(this.#webinar, webinarSwitches);
    this.#webinar.WN_showWarning = false; // its minute may have passed while this page was offline
    // Whoever was away may have come back while this page was offline.
    for (const peerId of this.#webinar.missing.keys()) this.#presentation.stopAwaitingPresenter(peerId);
    // Only after the loop, which needs the ids.
    this.#webinar.missing.clear();
    this.#followRoles();
  }

  /** Called only on leaving, so a lost connection closes nothing. */
  forget() {
    this.#webinar.WN_clearWebinarDetails();
  }

  /** Whether this speaker has lost the connection and is expected back. */
  isMissing = (peerId: string) => this.#webinar.missing.has(peerId);

  /**
   * This and the toggles below are arrow functions, so they keep their this when handed on by
   * themselves. Each rejects if the room refuses, and then no switch has changed here.
   */
  enablePresenerVideoToggle = (on: boolean) => this.#turn("updatePresenterVideoToggle", on);
  enableShowParticipantsToggle = (on: boolean) => this.#turn("updateShowParticipantsToggle", on);
  enableParticipantsVideoToggle = (on: boolean) => this.#turn("updateParticipantsVideoToggle", on);
  enableParticipantsAudioToggle = (on: boolean) => this.#turn("updateParticipantsAudioToggle", on);
  enablePublicChatToggle = (on: boolean) => this.#turn("updatePublicChatToggle", on);
  enableOneToOneChatToggle = (on: boolean) => this.#turn("updateOneToOneChatToggle", on);
  enableQuestionandAnswerToggle = (on: boolean) => this.#turn("updateQAToggle", on);

  /** Ends the webinar for everyone. */
  async endWebinarEvent() {
    await this.#socket.request("endWebinarEvent");
  }

  #miss({ id, displayName, isProducingPresentationVideo }: PeerRecord) {
    this.#webinar.missing.set(id, displayName);
    // Only somebody who was presenting has a place to hold. For the others the name in the map is
    // enough.
    if (isProducingPresentationVideo) this.#presentation.awaitedPresenter = id;
  }

  /** The chat for everybody, which the host can switch off, and one for those who run the webinar or present in it. */
  #chatTabs(isOnPanel: boolean): ChatTab[] {
    const { enablePublicChat } = this.#webinar;
    const isAlone = !this.#peers.PS_peers.some(isPanelist);
    const everyone: ChatTab = {
      channel: "EveryOne",
      caption: "Everyone",
      obstacle: enablePublicChat ? "" : "The host has switched off the public chat.",
    };
    const panelists: ChatTab = {
      channel: "GroupOne",
      caption: "Host and presenters",
      // eslint-disable-next-line texts/words
      obstacle: isAlone ? "Panelist chat is disabled until another panelist joins." : "",
    };
    // An attendee keeps the public tab when it is off, with the reason as its obstacle, so there
    // is always one tab. The panel drops it and is left with its own.
    if (!isOnPanel) return [everyone];
    return enablePublicChat ? [everyone, panelists] : [panelists];
  }

  async #turn(name: SwitchRequest, on: boolean) {
    // Awaited first, so a refusal throws before anything moves. The notice then goes to the topics
    // on this page as if the room had sent it.
    await this.#socket.request(name, on);
    this.#topics.notify(name, on);
  }

  /**
   * The request's name and the field's name differ, and switchOf leads from one to the other.
   */
  #turned(name: SwitchRequest, on: boolean) {
    this.#webinar[switchOf[name]] = on;
    this.#followRoles();
  }

  /** Hides what people may not use, and stops what they may no longer send. */
  #followRoles() {
    const { ME_me: me, Event_mode } = this.#session;
    // Runs on every change of role, also in rooms that are no webinar, where these rules must not
    // touch anybody.
    if (!me || Event_mode !== EventKind.Webinar) return;
    const switches = this.#webinar;
    const isOnPanel = isPanelist(me);
    // Everybody is marked, not only me, so that the screens can show for each person what is
    // withheld.
    for (const person of [me, ...this.#peers.PS_peers]) {
      person.isWebinarMicHide = !hasMicrophone(person, switches);
      person.isWebinarVideoHide = !hasCamera(person, switches);
    }
    this.#chat.setTabs(this.#chatTabs(isOnPanel));
    for (const peer of this.#peers.PS_peers) peer.isWebinarChatHide = !isOnPanel && !switches.enableOneToOneChat;
    me.isWebinarAttendeesHide = !isOnPanel && !switches.enableShowParticipants;
    // The call is a toggle, so without the check that the list is open it would open a closed one.
    if (me.isWebinarAttendeesHide && switches.isShowParticipants) switches.toggleWebinarAttendees();
    if (!switches.enableQuestionandAnswer) this.#panel.close("questions");
    const logged = (error: unknown) => this.#session.handleError(error);
    // From here on it concerns my own devices. None of these calls is awaited, so a slow one
    // doesn't hold up the others.
    if (me.isWebinarMicHide) void this.#microphone.disableMic();
    if (me.isWebinarVideoHide) void this.#share.disableShare();
    // The camera is touched only if it is wanted, and a failure goes to the session's error
    // handler instead of being an unhandled rejection.
    if (me.isWebinarVideoHide && this.#camera.ownCamera.isWanted) this.#camera.disableWebcam().catch(logged);
    // Somebody who has lost the role of presenter must not go on presenting.
    if (!isOnPanel) void this.#presentation.endPresentation();
  }
}
