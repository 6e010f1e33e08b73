import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { DeviceKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { ToastKind } from "../../core/toasts/toast-service.ts";
import { Camera } from "./camera.ts";
import { Consumers } from "./consumers.ts";
import { Devices } from "./devices.ts";
import { MediaConnection } from "./media-connection.ts";
import { Microphone } from "./microphone.ts";
import { Producers } from "./producers.ts";
import { RoomClock } from "./room-clock.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomTopics } from "./room-topics.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

/** The steps from registration to the room's state, in reading order. */
@Service()
export class Join implements Topic {
  readonly #session = inject(RoomSession);
  readonly #devices = inject(Devices);
  readonly #microphone = inject(Microphone);
  readonly #camera = inject(Camera);
  readonly #producers = inject(Producers);
  readonly #consumers = inject(Consumers);
  readonly #media = inject(MediaConnection);
  readonly #clock = inject(RoomClock);
  readonly #socket = inject(RoomSocket);
  readonly #topics = inject(RoomTopics);
  readonly #stay = inject(Stay);
  /** Resolves to the one by which I send. */
  #transports: Promise<types.Transport | null> = Promise.resolve(null);

  readonly notifications = {
    letIn: () => {
      const { signal } = this.#stay;
      this.#enter().catch(() => signal.aborted || this.#socket.startAnew());
    },
  } satisfies NotificationHandlers;

  /** The screens before the room go. */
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
    const isNewEvent = this.#session.ME_isNewEvent && !isBack; // it may have ended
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
    this.#transports.catch(() => {}); // told where it is waited for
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

  /** Takes in the room and its people, then turns on what I chose in the device check. */
  async beginEvent_LoadPeers() {
    await this.#enter();
    void this.#startOwnMedia(); // a permission that is still asked for doesn't keep the room closed
  }

  /** Watching only: the room's state, and nothing of mine. */
  async beginEvent_SoloMode() {
    await this.#enter();
  }

  /** The room's state is asked for while the transports are still being opened. */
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
    this.#producers._sendTransport = sending; // only now: devices that are open already go out by it at once
    this.#session.isWelcomeScreenVisible = false;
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
