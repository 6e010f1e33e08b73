import { inject, Service } from "@angular/core";
import { EventKind } from "../../protocol/enumerations.ts";
import {
  hasCamera,
  hasMicrophone,
  isPanelist,
  switchOf,
  type SwitchRequest,
  switchRequests,
} from "../../protocol/room/audience.ts";
import type { PeerRecord } from "../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { Camera } from "../room/client/camera.ts";
import { Microphone } from "../room/client/microphone.ts";
import { Peers } from "../room/client/peers.ts";
import { Presentation } from "../room/client/presentation.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { ScreenShare } from "../room/client/screen-share.ts";
import { Session } from "../room/client/session.ts";
import { SidePanel } from "../room/client/side-panel.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import { WebinarService } from "./webinar-service.ts";

/** Who is back presents again within this time. */
const patience = 5000;

/** The switches of a webinar's host, and what follows from them and from the roles for each of its people. */
@Service()
export class WebinarTopic implements Topic {
  readonly #session = inject(Session);
  readonly #peers = inject(Peers);
  readonly #microphone = inject(Microphone);
  readonly #camera = inject(Camera);
  readonly #presentation = inject(Presentation);
  readonly #share = inject(ScreenShare);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #webinar = inject(WebinarService);
  readonly #panel = inject(SidePanel);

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
      this.#webinar.missing.delete(peerId);
      this.#stay.after(patience, () => this.#presentation.stopAwaitingPresenter(peerId));
    },
    peerClosed: ({ peerId }) => {
      this.#webinar.missing.delete(peerId);
      this.#presentation.stopAwaitingPresenter(peerId);
    },
    WEBINAR_TIME_WARNING: ({ message, minutesLeft }) => {
      Object.assign(this.#webinar, {
        WN_showWarning: true,
        WN_warningMessage: message,
        WN_minutesLeft: minutesLeft,
      });
    },
  };

  applySnapshot({ webinarSwitches }: RoomSnapshot) {
    Object.assign(this.#webinar, webinarSwitches);
    this.#followRoles();
  }

  /** Who loses the connection keeps what is open. */
  forget() {
    this.#webinar.WN_clearWebinarDetails();
  }

  enablePresenerVideoToggle = (on: boolean) => this.#turn("updatePresenterVideoToggle", on);
  enableShowParticipantsToggle = (on: boolean) => this.#turn("updateShowParticipantsToggle", on);
  enableParticipantsVideoToggle = (on: boolean) => this.#turn("updateParticipantsVideoToggle", on);
  enableParticipantsAudioToggle = (on: boolean) => this.#turn("updateParticipantsAudioToggle", on);
  enablePublicChatToggle = (on: boolean) => this.#turn("updatePublicChatToggle", on);
  enableOneToOneChatToggle = (on: boolean) => this.#turn("updateOneToOneChatToggle", on);
  enableQuestionandAnswerToggle = (on: boolean) => this.#turn("updateQAToggle", on);

  /** For everyone. */
  async endWebinarEvent() {
    await this.#socket.attempt("endWebinarEvent");
  }

  #miss({ id, displayName, isPresenting }: PeerRecord) {
    this.#webinar.missing.set(id, displayName);
    if (isPresenting) this.#presentation.awaitedPresenter = id;
  }

  async #turn(name: SwitchRequest, on: boolean) {
    if (await this.#socket.attempt(name, on)) this.#turned(name, on);
  }

  #turned(name: SwitchRequest, on: boolean) {
    this.#webinar[switchOf[name]] = on;
    this.#followRoles();
  }

  /** Whoever may not send any more stops: the room takes nothing from them either. */
  #followRoles() {
    const { ME_me: me, Event_mode } = this.#session;
    if (!me || Event_mode !== EventKind.Webinar) return;
    const switches = this.#webinar;
    const isOnPanel = isPanelist(me);
    for (const person of [me, ...this.#peers.PS_peers]) {
      person.isWebinarMicHide = !hasMicrophone(person, switches);
      person.isWebinarVideoHide = !hasCamera(person, switches);
    }
    for (const peer of this.#peers.PS_peers) peer.isWebinarChatHide = !isOnPanel && !switches.enableOneToOneChat;
    me.isWebinarAttendeesHide = !isOnPanel && !switches.enableShowParticipants;
    if (me.isWebinarAttendeesHide && switches.isShowParticipants) switches.toggleWebinarAttendees();
    if (!switches.enableQuestionandAnswer) this.#panel.close("questions");
    const logged = (error: unknown) => this.#session.handleError(error);
    if (me.isWebinarMicHide) void this.#microphone.disableMic();
    if (me.isWebinarVideoHide) void this.#share.disableShare();
    if (me.isWebinarVideoHide && this.#camera.ME_videoVisible) this.#camera.disableWebcam().catch(logged);
    if (!isOnPanel && me.isProducingPresentation) this.#presentation.disablePresentation().catch(logged);
  }
}
