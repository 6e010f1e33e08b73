import { inject, Service } from "@angular/core";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { Session } from "./session.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";

class AudioModesFields {
  /** Everyone hears every group; only the host does. */
  Event_isListenAll = false;
  Event_isHostOnlyListenAll = false;
}

/** Who hears whom across the groups. */
@Service()
export class AudioModes extends AudioModesFields implements Topic {
  readonly #session = inject(Session);
  readonly #view = inject(View);
  readonly #peers = inject(Peers);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);

  readonly notifications = {
    listenAllStatusChanged: ({ status }) => {
      this.#listenAll(status);
      this.#toast.toast(status ? "Listen All mode is enabled." : "Listen All mode is disabled.");
    },
    hostOnlyListenAllStatusChanged: ({ status }) => this.#hostOnlyListenAll(status),
    peerBroadcastModeChanged: ({ peerId, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (peer) peer.isBroadcastMode = status;
    },
  } satisfies NotificationHandlers;

  applySnapshot({ isListenAll = false, isHostOnlyListenAll = false }: RoomSnapshot) {
    this.Event_isListenAll = isListenAll;
    this.Event_isHostOnlyListenAll = isHostOnlyListenAll;
  }

  clear() {
    Object.assign(this, new AudioModesFields());
  }

  async enableListenAll() {
    if (await this.#socket.attempt("setListenAllStatus", { status: true })) this.#listenAll(true);
  }

  async disableListenAll() {
    if (await this.#socket.attempt("setListenAllStatus", { status: false })) this.#listenAll(false);
  }

  async enableHostOnlyListenAll() {
    if (await this.#socket.attempt("setHostOnlyListenAllStatus", { status: true })) this.#hostOnlyListenAll(true);
  }

  async disableHostOnlyListenAll() {
    if (await this.#socket.attempt("setHostOnlyListenAllStatus", { status: false })) this.#hostOnlyListenAll(false);
  }

  /** My voice goes to every group. */
  async startBroadcast() {
    if (await this.#socket.attempt("startBrodcastAudio")) this.#broadcast(true);
  }

  async stopBroadcast() {
    if (await this.#socket.attempt("stopBroadcastAudio")) this.#broadcast(false);
  }

  #listenAll(on: boolean) {
    this.Event_isListenAll = on;
    this.#view.hearersChanged.next();
  }

  #hostOnlyListenAll(on: boolean) {
    this.Event_isHostOnlyListenAll = on;
    this.#view.hearersChanged.next();
  }

  #broadcast(on: boolean) {
    if (this.#session.ME_me) this.#session.ME_me.isBroadcastMode = on;
    this.#view.hearersChanged.next();
  }
}
