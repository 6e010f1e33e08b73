/*
 * Keeps a set of neighbours' ids and copies it onto the peer records as a flag, which the count
 * reads. A snapshot replaces the set and a notification flips one id in it. When a flip turns the
 * flag on for a known peer, a notice goes out whose press asks the room to undo it, and in some
 * modes a panel opens too. Asking changes nothing here, as the set follows what the room sends.
 */
import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

const panelTime = 5000;

/** Keeps people who sit side by side from hearing each other a second time through the room. */
@Service()
export class Echo implements Topic {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #toast = inject(ToastService);

  /** My neighbours' ids, even if they are away for the moment. */
  #neighbours = new Set<string>();
  isEchoDetectorPopupVisible = false;
  readonly _echoMenuSubject = new Subject<"open" | "close">();

  readonly notifications = {
    // The id may have been in the set before this person had a record, so the flag is set on
    // arrival.
    newPeer: ({ id }) => this.#mark(id),
    echoCancellationStateChanged: ({ peerID }) => {
      // The message has no on or off in it, so it flips: `delete` gives true if the id was there,
      // and otherwise the id is added. With an empty set, Tom's first message adds him and tells
      // me, and his second removes him silently.
      if (!this.#neighbours.delete(peerID)) this.#neighbours.add(peerID);
      const peer = this.#mark(peerID);
      if (peer?.isEchoCancellationInProgress) this.#tell(peer);
    },
  } satisfies NotificationHandlers;

  get numberOfPeersInEchoCancellationList() {
    return this.#peers.PS_peers.filter((peer) => peer.isEchoCancellationInProgress).length;
  }

  applySnapshot({ neighbours = [] }: RoomSnapshot) {
    this.#neighbours = new Set(neighbours);
    for (const peerId of neighbours) this.#mark(peerId);
  }

  clear() {
    this.#neighbours.clear();
    this.isEchoDetectorPopupVisible = false;
  }

  /**
   * Without a second argument this asks for the opposite of what the set holds at the call.
   * `#part` passes false, so that it can't pair two people again.
   */
  async changeEchoCancellationState(peerId: string, isBeside = !this.#neighbours.has(peerId)) {
    await this.#socket.request("changeEchoCancellationState", { peerId, isBeside });
  }

  /** Tells of it on each page that doesn't hear the other person any more. */
  #tell({ id, displayName }: PeerRecord) {
    const name = escapeMarkup(displayName);
    this.#toast.tellAbsent(
      `You and ${name} seem to sit side by side, so you don't hear them here. Press here if you don't sit together.`,
      () => void this.#part(id),
    );
    if (this.#session.Event_mode === EventKind.Gaming || this.#session.TS_isCampusTriviaMode) return;
    this.isEchoDetectorPopupVisible = true;
    this._echoMenuSubject.next("open");
    this.#closePanelLater();
  }

  /** Lets us hear each other again, unless we do already, as the notice may be old. */
  async #part(peerId: string) {
    if (this.#neighbours.has(peerId)) await this.changeEchoCancellationState(peerId, false);
  }

  #mark(peerId: string) {
    const peer = this.#peers.peerOf(peerId);
    if (peer) peer.isEchoCancellationInProgress = this.#neighbours.has(peerId);
    return peer;
  }

  toggleEchoDetectorPopup() {
    this.isEchoDetectorPopupVisible = !this.isEchoDetectorPopupVisible;
    if (this.isEchoDetectorPopupVisible) this.#closePanelLater();
  }

  #closePanelLater() {
    this.#stay.after(panelTime, () => this._echoMenuSubject.next("close"));
  }
}
