import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { DataOf } from "../../../protocol/room/message.ts";
import type { NotificationHandlers, RequestOf, RoomSnapshot } from "../../../protocol/room/room.ts";
import { leads } from "../../../protocol/room/rules.ts";
import { RoomSocket } from "./room-socket.ts";
import { RoomSession } from "./session.ts";
import type { Topic } from "./topic.ts";
import { View } from "./view.ts";

export type AttendeeRecord = DataOf<RequestOf<"getAttendeeList">>[number];
export interface SpeakingPeer {
  peerId: string;
  name: string;
  audioVolume: number;
}
type Marks = Record<string, boolean>;

const mostSpeakers = 3;
/** How loud others are until I change it. */
export const usualVolume = 0.8;

class PeersFields {
  PS_peers: PeerRecord[] = [];
  PS_peersTotalVideoCount = 0;

  /** Voice levels, mine too: 0, or 2 to 9. */
  PS_peersAudioVolume: Record<string, number> = {};
  /** Up to three people who speak now, perhaps with me. */
  ME_speakingPeer: Record<string, SpeakingPeer> = {};
  ME_speakingPeerTrackStatus: Marks = {};
  ME_speakingPeerCount = 0;
}

interface KeptVolumes {
  volumes: Record<string, number>;
}

/** The other people in the room, and who of them speaks. */
@Service()
export class Peers extends PeersFields implements Topic<KeptVolumes> {
  readonly #socket = inject(RoomSocket);
  readonly #session = inject(RoomSession);
  readonly #view = inject(View);

  /** How loud I play each person, from 0 to 1. People whom I silenced stay silent while I am here. */
  PS_webinarPeersVolumeStatus: Record<string, number> = {};
  ME_speakingPeerBar = true;
  ME_AteendeeList: AttendeeRecord[] = [];

  /** Emits somebody who was just removed from the list, for others to clean up. */
  readonly peerLeft = new Subject<PeerRecord>();
  /** Emits the id of somebody whose level has changed, or who is now shown as speaking or no longer. */
  readonly voiceChanged = new Subject<string>();

  readonly drawnApart = ["newVoiceActivity", "newVoiceActivities"] as const;
  readonly frequent = ["newPeer", "peerClosed"] as const;
  readonly notifications = {
    newPeer: (peer) => {
      if (peer.id === this.#session.ME_me?.id) return; // the room tells everybody who can see one another, me too
      this.#forget(peer.id);
      this.#add(peer);
    },
    peerClosed: ({ peerId }) => {
      if (this.#view.ME_fullScreenPeer?.id === peerId) this.#view.ME_fullScreenPeer = null;
      const peer = this.#forget(peerId);
      if (peer) this.peerLeft.next(peer);
    },
    newVoiceActivity: ({ peerID, audioVolume }) => this.#hear(peerID, audioVolume),
    newVoiceActivities: (levels) => {
      for (const [peerId, level] of Object.entries(levels)) this.#hear(peerId, level);
    },
  } satisfies NotificationHandlers;

  applySnapshot({ peers = [] }: RoomSnapshot) {
    const { ME_speakingPeerTrackStatus } = this; // whoever was just let in plays their sound already
    Object.assign(this, new PeersFields(), { ME_speakingPeerTrackStatus });
    for (const peer of peers) this.#add(peer);
  }

  clear() {
    this.#view.ME_fullScreenPeer = null;
    this.PS_clearPeersDetails();
  }

  forget() {
    this.PS_webinarPeersVolumeStatus = {};
  }

  keep() {
    return { volumes: this.PS_webinarPeersVolumeStatus };
  }

  restore({ volumes = {} }: Partial<KeptVolumes>) {
    this.PS_webinarPeersVolumeStatus = volumes;
  }

  PS_clearPeersDetails() {
    Object.assign(this, new PeersFields());
  }

  get PS_hostPeer() {
    return this.PS_peers.find(({ isHost }) => isHost) ?? null;
  }

  /** The trivia's host. Null where everybody plays alone, as the host has no special place there. */
  get PS_triviaHostPeer() {
    if (this.#session.TS_isCampusTriviaMode) return null;
    return this.PS_peers.find(({ isTriviaHost }) => isTriviaHost) ?? null;
  }

  get PS_peersMutedByHostStatus() {
    return this.#marked("isMutedByHost");
  }

  get PS_peersVideoDisabledByHostStatus() {
    return this.#marked("isVideoDisabledByHost");
  }

  get PS_peersChatBannedByHostStatus() {
    return this.#marked("isChatBannedByHost");
  }

  get PS_peersCoHostStatus() {
    return this.#marked("isCoHost");
  }

  get PS_peersPresenterStatus() {
    return this.#marked("isWebinarPresenter");
  }

  peerOf(peerId: string) {
    return this.PS_peers.find((peer) => peer.id === peerId);
  }

  setVoiceLevel(peer: PeerRecord, level: number) {
    this.PS_peersAudioVolume[peer.id] = level;
    if (this.ME_speakingPeerTrackStatus[peer.id]) this.updateSpeakingPeerList(peer.id, peer.displayName, level);
    else this.voiceChanged.next(peer.id);
  }

  /** Keeps the three loudest people. A level of 0 removes one. */
  updateSpeakingPeerList(peerId: string, name: string, audioVolume: number) {
    const speaking = this.ME_speakingPeer;
    if (audioVolume === 0) Reflect.deleteProperty(speaking, peerId);
    else if (speaking[peerId] || this.ME_speakingPeerCount < mostSpeakers) {
      speaking[peerId] = { peerId, name, audioVolume };
    } else {
      const quietest = Object.values(speaking).reduce((a, b) => (b.audioVolume < a.audioVolume ? b : a));
      if (quietest.audioVolume <= audioVolume) {
        Reflect.deleteProperty(speaking, quietest.peerId);
        speaking[peerId] = { peerId, name, audioVolume };
      }
    }
    this.ME_speakingPeerCount = Object.keys(speaking).length;
    this.voiceChanged.next(peerId);
  }

  /** How loud this page plays somebody, from 0 to 1. */
  volumeOf(peerId: string) {
    return this.PS_webinarPeersVolumeStatus[peerId] ?? usualVolume;
  }

  /** Sets whether this page plays somebody's sound. */
  changeSpeakingPeerTrackStatus(peerId: string, on: boolean) {
    if (on) this.ME_speakingPeerTrackStatus[peerId] = true;
    else {
      Reflect.deleteProperty(this.ME_speakingPeerTrackStatus, peerId);
      Reflect.deleteProperty(this.ME_speakingPeer, peerId);
    }
    this.ME_speakingPeerCount = Object.keys(this.ME_speakingPeer).length;
  }

  speakingPeerStatus() {
    this.ME_speakingPeerBar = !this.ME_speakingPeerBar;
  }

  async getAttendeeList() {
    this.ME_AteendeeList = await this.#socket.request("getAttendeeList");
  }

  #hear(peerId: string, level: number) {
    const peer = this.peerOf(peerId);
    if (peer) this.setVoiceLevel(peer, peer.isEchoCancellationInProgress ? 0 : level);
  }

  #add(peer: PeerRecord) {
    this.PS_peers.push(peer);
    if (leads(peer)) this.PS_peers.sort((a, b) => Number(leads(b)) - Number(leads(a))); // seen first, also when they are back
    this.countVideos();
  }

  #forget(peerId: string) {
    const peer = this.peerOf(peerId);
    if (!peer) return null;
    this.PS_peers.splice(this.PS_peers.indexOf(peer), 1);
    Reflect.deleteProperty(this.PS_peersAudioVolume, peerId);
    this.changeSpeakingPeerTrackStatus(peerId, false);
    this.countVideos();
    return peer;
  }

  /** A flag of everybody, by their ids, for code that doesn't have the people themselves. */
  #marked(
    mark: "isMutedByHost" | "isVideoDisabledByHost" | "isChatBannedByHost" | "isCoHost" | "isWebinarPresenter",
  ): Marks {
    return Object.fromEntries(this.PS_peers.map((peer) => [peer.id, peer[mark]]));
  }

  countVideos() {
    this.PS_peersTotalVideoCount = this.PS_peers.filter((peer) => peer.isProducingVideo).length;
  }
}
