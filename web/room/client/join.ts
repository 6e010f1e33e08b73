import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { DeviceKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { AudioModes } from "./audio-modes.ts";
import { Camera } from "./camera.ts";
import { Consumers } from "./consumers.ts";
import { Devices } from "./devices.ts";
import { GroupList } from "./group-list.ts";
import { MediaConnection } from "./media-connection.ts";
import { Microphone } from "./microphone.ts";
import { Notices } from "./notices.ts";
import { Producers } from "./producers.ts";
import { RoomClock } from "./room-clock.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomTopics } from "./room-topics.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

/** The steps of joining, from registration to the room's state, in their order. */
@Service()
export class Join implements Topic {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #microphone = inject(Microphone);
  readonly #camera = inject(Camera);
  readonly #producers = inject(Producers);
  readonly #consumers = inject(Consumers);
  readonly #media = inject(MediaConnection);
  readonly #groups = inject(GroupList);
  readonly #audio = inject(AudioModes);
  readonly #notices = inject(Notices);
  readonly #clock = inject(RoomClock);
  readonly #socket = inject(RoomSocket);
  readonly #topics = inject(RoomTopics);
  readonly #stay = inject(Stay);
  /** Resolves with the transport over which I send. */
  #transports: Promise<types.Transport | null> = Promise.resolve(null);

  readonly notifications = {
    letIn: () => {
      const { signal } = this.#stay;
      this.#enter().catch(() => signal.aborted || this.#socket.startAnew());
    },
  } satisfies NotificationHandlers;

  /** Closes the screens before the room. */
  prepareForLiveJoin() {
    const session = this.#session;
    if (session.status !== "reconnecting") session.status = "connecting";
    session.isLiveJoinRunning = true;
    session.isWelcomeScreenVisible = session.isEventNotLiveVisible = false;
  }

  async reconnectEvent() {
    const { ME_me: me, _roomId: roomId, appState } = this.#session;
    if (!me || !roomId) throw new Error("No event is chosen");
    const isBack = this.#session.status === "reconnecting";
    const isNewEvent = this.#session.ME_isNewEvent && !isBack; // after a lost connection, as it may have ended
    appState.takeNewestSession(); // the device check may have waited for hours
    const askedAt = performance.now();
    const newcomer = {
      peerId: me.id,
      peerDisplayName: me.displayName,
      password: this.#session.linkPasscode,
      token: appState.JWT || null,
      secret: this.#session.placeSecret,
      eventId: isBack ? this.#session._eventId : null,
    };
    const { serverTime } = await (this.#session.isGamingTournamentEvent
      ? this.#socket.request("GAME_REGISTER_PEER", { ...newcomer, tournamentId: roomId, isNewTournament: isNewEvent })
      : this.#socket.request("REGISTER_PEER", {
          ...newcomer,
          roomId,
          isNewEvent,
          accessCode: this.#session.ME_accessCode,
        }));
    this.#session.serverTime = serverTime;
    this.#clock.learn(serverTime, askedAt);
  }

  async beginEvent_LoadTransports() {
    this.#devices.setStreamParameters((await this.#media.load()) ?? {});
    this.#transports = this.#openTransports();
    this.#transports.catch(() => {}); // a failure is told where the transports are used
  }

  async #openTransports() {
    const mayProduce = !this.#session.isViewOnlyMode;
    const [receiving, sending] = await Promise.all([
      this.#media.openTransport("recv"),
      mayProduce ? this.#media.openTransport("send") : null,
    ]);
    this.#consumers._recvTransport = receiving;
    return sending;
  }

  /** Joins the room, and then turns on what I chose in the device check. */
  async beginEvent_LoadPeers() {
    await this.#enter();
    void this.#startOwnMedia(); // doesn't wait, as the browser may still ask for permission
  }

  /** Joins only to watch: the room's state, without anything of mine. */
  async beginEvent_SoloMode() {
    await this.#enter();
  }

  /** Asks for the room's state while the transports are still being opened. */
  async #enter() {
    const flag = window.vimo ? DeviceKind.Pc : this.#session.isMobileBrowser() ? DeviceKind.Mobile : DeviceKind.Web;
    const snapshot = await this.#socket.request("joinRoom", {
      device: { flag },
      rtpCapabilities: this.#media.device?.recvRtpCapabilities ?? null,
      isViewOnly: this.#session.isViewOnlyMode,
    });
    this.#topics.hold();
    const sending = await this.#transports;
    this.#topics.applySnapshot(snapshot);
    this.#producers._sendTransport = sending; // only now, as open devices are sent over it at once
    this.#session.isWelcomeScreenVisible = false;
    if (snapshot["wasLetIn"] === true) this.#tellOfEntry();
  }

  /** Tells people who have waited in the lobby, and may look elsewhere, whether others hear them now. */
  #tellOfEntry() {
    const { ME_me: me, activity } = this.#session;
    const iGroupId = this.#groups.GS_myGroupId;
    const mayBeHeard = me && !me.isMutedByHost && !me.isWebinarMicHide && this.#audio.hears({ ...me, iGroupId });
    const sound = this.#microphone.initialMicStatus ? ", and your microphone is on" : ". Unmute to be heard";
    const text = `You are in${mayBeHeard ? sound : ""}`;
    this.#notices.playNotificationAudio();
    this.#notices.tell(text);
    activity.notifySystem("Vimo", text);
  }

  async #startOwnMedia() {
    const { ME_me: me, activity } = this.#session;
    if (!me) return;
    if (this.#microphone.initialMicStatus && me.isMutedByHost) {
      this.#microphone.initialMicStatus = false;
      activity.toast("You are muted by the host.", ToastKind.Warning, 5000);
    }
    if (this.#camera.initialWebcamStatus && me.isVideoDisabledByHost) {
      this.#camera.initialWebcamStatus = false;
      activity.toast("Your video is disabled by the host.", ToastKind.Warning, 5000);
    }
    await Promise.all([
      this.#microphone.initialMicStatus && this.#microphone.enableMic(),
      this.#camera.initialWebcamStatus && this.#camera.enableWebcam(),
    ]);
  }
}
