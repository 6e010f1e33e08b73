import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { Consumers } from "./consumers.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { Session } from "./session.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

const panelTime = 5000;

/** People in one place do not hear each other a second time from the room. */
@Service()
export class Echo implements Topic {
  readonly #session = inject(Session);
  readonly #peers = inject(Peers);
  readonly #consumers = inject(Consumers);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);

  numberOfPeersInEchoCancellationList = 0;
  isEchoDetectorPopupVisible = false;
  readonly _echoMenuSubject = new Subject<"open" | "close">();

  readonly notifications = {
    echoCancellationStateChanged: ({ peerID }) => {
      const peer = this.#peers.peerOf(peerID);
      if (!peer) return;
      peer.isEchoCancellationInProgress = !peer.isEchoCancellationInProgress;
      void (peer.isEchoCancellationInProgress ? this.startEchoCancellation(peerID) : this.stopEchoCancellation(peerID));
    },
  } satisfies NotificationHandlers;

  constructor() {
    this.#peers.peerLeft.subscribe((peer) => {
      if (peer.isEchoCancellationInProgress) this.numberOfPeersInEchoCancellationList--;
    });
  }

  clear() {
    this.numberOfPeersInEchoCancellationList = 0;
    this.isEchoDetectorPopupVisible = false;
  }

  async changeEchoCancellationState(peerId: string) {
    await this.#socket.request("changeEchoCancellationState", { peerId });
  }

  async startEchoCancellation(peerId: string) {
    this.numberOfPeersInEchoCancellationList++;
    if (await this.#hear(peerId, false)) return; // taken back meanwhile
    if (this.#session.Event_mode === EventKind.Gaming || this.#session.TS_isCampusTriviaMode) return;
    this.isEchoDetectorPopupVisible = true;
    this._echoMenuSubject.next("open");
    this.#closePanelLater();
  }

  async stopEchoCancellation(peerId: string) {
    this.numberOfPeersInEchoCancellationList--;
    await this.#hear(peerId, true);
  }

  /** Resolves with whether they are heard by now. */
  async #hear(peerId: string, isWanted: boolean) {
    const voices = this.#consumers.audioOf(peerId).map((voice) => this.#consumers.want(voice, isWanted));
    return (await Promise.all(voices)).includes(true);
  }

  toggleEchoDetectorPopup() {
    this.isEchoDetectorPopupVisible = !this.isEchoDetectorPopupVisible;
    if (this.isEchoDetectorPopupVisible) this.#closePanelLater();
  }

  #closePanelLater() {
    this.#stay.after(panelTime, () => this._echoMenuSubject.next("close"));
  }
}
