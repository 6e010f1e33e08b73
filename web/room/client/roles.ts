/*
 * Keeps who is host, trivia host or presenter, and which kind of event this is, in step with the
 * room. The methods for single people only send a request; their flags change when a notification
 * arrives, in one handler for my own record and another for somebody else's. Only a switch of the
 * event's kind is also applied here directly after the answer, by the same `#setMode` that its
 * notification uses.
 */
import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { mayBecome } from "../../../protocol/event-kinds.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { GroupList } from "./group-list.ts";
import { Peers, usualVolume } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";

/** Hosts, the trivia's host, presenters, and the kind of event. */
@Service()
export class Roles implements Topic {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #groups = inject(GroupList);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);

  readonly notifications = {
    setCoHostStatus: ({ status }) => {
      const me = this.#session.ME_me;
      if (!me) return;
      me.isCoHost = status;
      // Broadcast mode depends on the host role, so it ends with it. Becoming a host doesn't turn
      // it on.
      if (!status) me.isBroadcastMode = false;
      const text = status
        ? "You are a host now. You can let people in, mute them and end the event."
        : "You are no longer a host.";
      this.#toast.toast(text, ToastKind.Info, 5000);
    },
    peerCoHostStatusChanged: ({ peerId, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (!peer) return;
      peer.isCoHost = status;
      if (!status) peer.isBroadcastMode = false;
    },
    setTriviaHostStatus: ({ peerId, status }) => {
      if (this.#session.ME_me) this.#session.ME_me.isTriviaHost = status;
      const former = this.#peers.peerOf(peerId);
      if (status && former) former.isTriviaHost = false;
      this.#groups.updateGroupsDetails();
    },
    peerTriviaHostStatusChanged: ({ peerId, triviahostId = "", status }) => {
      // The former one is cleared before the new one is marked: if both ids mean the same person,
      // `status` has the last word.
      const former = this.#peers.peerOf(triviahostId);
      if (former) former.isTriviaHost = false;
      const peer = this.#peers.peerOf(peerId);
      if (!peer) return;
      peer.isTriviaHost = status;
      this.#groups.updateGroupsDetails();
    },
    setPresentertStatus: ({ status }) => {
      if (this.#session.ME_me) this.#session.ME_me.isWebinarPresenter = status;
      this.#toast.toast(status ? "You are a presenter now." : "You are an attendee now.", ToastKind.Info, 5000);
    },
    peerPresenterStatusChanged: ({ peerId, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (!peer) return;
      peer.isWebinarPresenter = status;
      const volumes = this.#peers.PS_webinarPeersVolumeStatus;
      // A volume of 0 is kept, so whoever was silenced stays silent through a change of role. Any
      // other value, or none yet, becomes the usual volume.
      if (volumes[peerId] !== 0) volumes[peerId] = usualVolume;
    },
    switchEventManageChanged: ({ eventType }) => {
      // A kind that the present event may not become is ignored, without a message.
      if (mayBecome(this.#session.ME_event ?? {}, eventType)) this.#setMode(eventType);
    },
  } satisfies NotificationHandlers;

  async makeCoHost(peerId: string) {
    await this.#socket.request("makeCoHost", { peerId });
  }

  /** `recValue`: whether they also lose the recording access that came with the role. */
  async removeCoHost(peerId: string, recValue: boolean) {
    await this.#socket.request("removeCoHost", { peerId, recValue });
  }

  async makeTriviaHost(peerId: string, triviahostId: string) {
    await this.#socket.request("makeTriviaHost", { peerId, triviahostId });
  }

  async removeTriviaHost(peerId: string) {
    await this.#socket.request("removeTriviaHost", { peerId });
  }

  async makePresenter(peerId: string) {
    await this.#socket.request("makePresenter", { peerId });
  }

  async removePresenter(peerId: string, _flag = false) {
    await this.#socket.request("removePresenter", { peerId });
  }

  async switchEventManage(mode: EventKind) {
    // If the request is rejected, the mode stays as it was and the caller gets the error.
    await this.#socket.request("switchEventManage", mode);
    this.#setMode(mode);
  }

  /**
   * The mode is stored before it is announced, so that a listener who reads the session finds the
   * new one.
   */
  #setMode(mode: EventKind) {
    this.#session.Event_mode = mode;
    this.#session.modeChanged.next(mode);
    this.#groups.announceChange();
  }
}
