import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind, sharedKinds } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { insist } from "../../core/insist.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { MediaConnection } from "./media-connection.ts";
import { Peers } from "./peers.ts";
import { Presentation } from "./presentation.ts";
import { RoomSocket } from "./room-socket.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { WorkQueues } from "./work-queues.ts";

export interface ConsumerRecord {
  id: string;
  track: MediaStreamTrack;
}
/** `appData` of a consumer: whose media it is, and of what kind. */
interface Origin extends types.AppData {
  peerId: string;
  sourceType: ProducerKind;
  /** As this page asked last; while it asks, the room may still have it otherwise. */
  isWanted?: boolean;
  isAsking?: boolean;
}
export type RoomConsumer = types.Consumer<Origin>;
type ByPeer<T> = Record<string, T | undefined>;

const queueCount = 5;
const pictures: readonly ProducerKind[] = [ProducerKind.Webcam, ProducerKind.ShareScreen];

class ConsumersFields {
  _recvTransport: types.Transport | null = null;
  _consumers = new Map<string, RoomConsumer>();
  _dataConsumers = new Map<string, types.DataConsumer>();

  PS_peersAudioTracks: ByPeer<MediaStreamTrack> = {};
  PS_peersVideoTracks: ByPeer<MediaStreamTrack> = {};
  PS_peersSScreenTracks: ByPeer<MediaStreamTrack> = {};
  PS_peersAudioConsumers: ByPeer<ConsumerRecord> = {};
  PS_peersVideoConsumers: ByPeer<ConsumerRecord> = {};
  PS_peersShareScreenConsumers: ByPeer<ConsumerRecord> = {};

  /** What is shown to the whole room, whoever sends it: a studio's programme, a film, a presentation. */
  sharedTracks: Partial<Record<ProducerKind, MediaStreamTrack>> = {};

  /** True while a tile waits for its sound, its picture. */
  PS_peersAudioLoader: ByPeer<boolean> = {};
  PS_peersVideoLoader: ByPeer<boolean> = {};
  /** The participant's sound arrives and is not paused. */
  PS_peersAudioStatus: ByPeer<boolean> = {};

  /** Whose video this page has switched off; and whether its user asked for that. */
  PS_peersVideoDisabledLocallyStatus: ByPeer<boolean> = {};
  PS_peersVideoDisabledManually: ByPeer<boolean> = {};
}

/** All that I receive: each kind of each participant's media once, when a tile asks for it. */
@Service()
export class Consumers extends ConsumersFields implements Topic {
  readonly #peers = inject(Peers);
  readonly #presentation = inject(Presentation);
  readonly #media = inject(MediaConnection);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #audioQueues = new WorkQueues(queueCount);
  readonly #videoQueues = new WorkQueues(queueCount);
  readonly #connecting = new Set<string>();
  /** Closed before this page knew them. */
  readonly #closedEarly = new Set<string>();
  /** Paused or not since they were offered, before this page knew them. */
  readonly #heardEarly = new Map<string, boolean>();
  #isUnseen = false;

  readonly notifications = {
    producerStatusChanged: ({ peerId, sourceType, status }) => {
      if (status && sharedKinds.includes(sourceType)) this.#receiveShared(peerId, sourceType);
    },
    consumerClosed: ({ consumerId }) => this.#close(consumerId),
    consumerPaused: ({ consumerId }) => this.#heard(consumerId, false),
    consumerResumed: ({ consumerId }) => this.#heard(consumerId, true),
    peerClosed: ({ peerId }) => {
      for (const consumer of this.#of(peerId)) this.#close(consumer.id);
      // Whom I don't want to see I don't want to see after their reload either.
      if (!this.PS_peersVideoDisabledManually[peerId])
        Reflect.deleteProperty(this.PS_peersVideoDisabledLocallyStatus, peerId);
    },
  } satisfies NotificationHandlers;

  applySnapshot({ sharedSenders = {} }: RoomSnapshot) {
    for (const [kind, peerId] of Object.entries(sharedSenders)) this.#receiveShared(peerId, kind as ProducerKind);
  }

  clear() {
    const { PS_peersVideoDisabledLocallyStatus, PS_peersVideoDisabledManually } = this;
    this.#connecting.clear();
    this.#closedEarly.clear();
    this.#heardEarly.clear();
    this.#isUnseen = false;
    // Whom I don't want to see I don't want to see after a lost connection either.
    Object.assign(this, new ConsumersFields(), { PS_peersVideoDisabledLocallyStatus, PS_peersVideoDisabledManually });
  }

  /** Receives what is shown to the whole room, for which no tile asks. */
  #receiveShared(peerId: string, kind: ProducerKind) {
    this.connectConsumer(peerId, kind).catch((error: unknown) => {
      const isForLater = codeOf(error) === "NOT_ALLOWED"; // I wait in the lobby
      if (!isForLater) console.warn(`[room] ${kind}`, error);
    });
  }

  /**
   * Resolves when the media is there, or at once when there is nothing to do. What fails in passing is tried again.
   * Rejects with the room's refusal.
   */
  async connectConsumer(peerId: string, kind: ProducerKind): Promise<void> {
    const transport = this._recvTransport;
    if (!transport || !this.#media.device?.loaded) return;
    const existing = this.#of(peerId).find((consumer) => consumer.appData.sourceType === kind);
    if (existing) {
      this.#store(existing);
      return;
    }
    const key = `${peerId} ${kind}`;
    if (this.#connecting.has(key)) return;
    this.#connecting.add(key);
    this.#wait(peerId, kind, true);
    const { signal } = this.#stay;
    const queues = kind === ProducerKind.Mic ? this.#audioQueues : this.#videoQueues;
    try {
      const connect = () => (signal.aborted ? Promise.resolve() : this.#connect(transport, peerId, kind));
      await insist(() => queues.add(connect), signal);
    } finally {
      if (!signal.aborted) {
        this.#connecting.delete(key);
        this.#wait(peerId, kind, false);
      }
    }
  }

  /** Switches something on or off for this page: the room follows the last wish. Resolves with what holds by now. */
  async want(consumer: RoomConsumer, isWanted: boolean) {
    const { appData, id: consumerId } = consumer;
    appData.isWanted = isWanted;
    if (appData.isAsking) return isWanted; // whoever asks goes on until it fits
    appData.isAsking = true;
    while (consumer.paused === appData.isWanted && !consumer.closed) {
      const on: boolean = appData.isWanted;
      if (!(await this.#socket.insist(on ? "resumeConsumer" : "pauseConsumer", { consumerId }))) appData.isWanted = !on;
      else if (on) consumer.resume();
      else consumer.pause();
    }
    appData.isAsking = false;
    return appData.isWanted;
  }

  async _pauseConsumer(consumer: RoomConsumer | undefined, manual = false) {
    if (!consumer || (await this.want(consumer, false))) return;
    this.#markDisabled(consumer.appData.peerId, manual);
  }

  /** Also takes the marks off the participant that keep their next video paused. */
  async _resumeConsumer(consumer: RoomConsumer | undefined) {
    if (!consumer || !(await this.want(consumer, true))) return;
    const { peerId } = consumer.appData;
    this.PS_peersVideoDisabledLocallyStatus[peerId] = this.PS_peersVideoDisabledManually[peerId] = false;
  }

  /** Switches a participant's camera and screen off for this viewer only. */
  async disablePeerVideoLocally(peerId: string, manual = false) {
    const pictures = this.#picturesOf(peerId);
    if (!pictures.length) this.#markDisabled(peerId, manual);
    await Promise.all(pictures.map((consumer) => this._pauseConsumer(consumer, manual)));
  }

  disablePeersVideoLocally(peerIds: readonly string[]) {
    for (const peerId of peerIds) void this.disablePeerVideoLocally(peerId);
  }

  async enablePeerVideoLocally(peerId: string) {
    await this.enablePeersVideoLocally([peerId]);
  }

  /** `respectManual` leaves those off whom the viewer has switched off by choice. */
  async enablePeersVideoLocally(peerIds: readonly string[], respectManual = false) {
    const wanted = peerIds.filter((peerId) => !(respectManual && this.PS_peersVideoDisabledManually[peerId]));
    for (const peerId of wanted) {
      const pictures = this.#picturesOf(peerId);
      if (!pictures.length)
        this.PS_peersVideoDisabledLocallyStatus[peerId] = this.PS_peersVideoDisabledManually[peerId] = false;
      await Promise.all(pictures.map((consumer) => this._resumeConsumer(consumer)));
    }
  }

  /** Nobody looks at this page: its pictures stay away, and the sound goes on. */
  async restPictures(on: boolean) {
    if (on === this.#isUnseen) return;
    this.#isUnseen = on;
    const wanted = [...this._consumers.values()].filter(({ kind, paused }) => kind === "video" && !paused);
    const rest = ({ id: consumerId }: RoomConsumer) =>
      on
        ? this.#socket.attempt("pauseConsumer", { consumerId })
        : this.#socket.insist("resumeConsumer", { consumerId });
    await Promise.all(wanted.map(rest));
  }

  /** The presentation, which comes in sizes as cameras do. */
  get presentationConsumer() {
    return [...this._consumers.values()].find(({ appData }) => appData.sourceType === ProducerKind.PresentationVideo);
  }

  audioOf(peerId: string) {
    return this.#of(peerId).filter((consumer) => consumer.kind === "audio");
  }

  #picturesOf(peerId: string) {
    return this.#of(peerId).filter(({ appData }) => pictures.includes(appData.sourceType));
  }

  #of(peerId: string) {
    return [...this._consumers.values()].filter((consumer) => consumer.appData.peerId === peerId);
  }

  async #connect(transport: types.Transport, peerId: string, kind: ProducerKind): Promise<void> {
    const { signal } = this.#stay;
    const offer = await this.#socket.request("connectConsumer", { peerId, connectionType: kind });
    const isOfPerson = kind === ProducerKind.Mic || kind === ProducerKind.Webcam;
    const consumer = await transport.consume<Origin>({
      id: offer.id,
      producerId: offer.producerId,
      kind: offer.kind,
      rtpParameters: offer.rtpParameters as types.RtpParameters,
      streamId: isOfPerson ? peerId : `${peerId}-${kind}`, // lips move with the voice within one stream
      appData: offer.appData,
    });
    if (signal.aborted) return;
    this._consumers.set(consumer.id, consumer);
    this.#heard(consumer.id, this.#heardEarly.get(consumer.id) ?? !offer.producerPaused);
    if (this.#closedEarly.delete(consumer.id)) this.#close(consumer.id);
    else if (this.#isSwitchedOff(consumer)) consumer.pause();
    else if (consumer.kind === "audio" || !this.#isUnseen)
      await this.#socket.request("resumeConsumer", { consumerId: consumer.id }).catch((error: unknown) => {
        this.#close(consumer.id); // else the next try would find it, and nothing comes through it
        if (codeOf(error) !== "CONSUMER_GONE") throw error;
      });
    if (signal.aborted) return;
    if (consumer.closed) return this.#connect(transport, peerId, kind); // they may send anew by now
    this.#store(consumer);
  }

  #isSwitchedOff({ kind, appData: { peerId } }: RoomConsumer) {
    return kind === "video"
      ? this.PS_peersVideoDisabledLocallyStatus[peerId]
      : this.#peers.peerOf(peerId)?.isEchoCancellationInProgress;
  }

  #store(consumer: RoomConsumer) {
    const { track, id } = consumer;
    const { peerId, sourceType } = consumer.appData;
    const record = { id, track };
    switch (sourceType) {
      case ProducerKind.Mic:
        this.PS_peersAudioConsumers[peerId] = record;
        this.PS_peersAudioTracks[peerId] = track;
        break;
      case ProducerKind.Webcam:
        this.PS_peersVideoConsumers[peerId] = record;
        this.PS_peersVideoTracks[peerId] = track;
        break;
      case ProducerKind.ShareScreen:
        this.PS_peersShareScreenConsumers[peerId] = record;
        this.PS_peersSScreenTracks[peerId] = track;
        break;
      default:
        this.#share(sourceType, track);
    }
    this.#wait(peerId, sourceType, false);
  }

  #close(consumerId: string) {
    const consumer = this._consumers.get(consumerId);
    if (!consumer) {
      if (this.#connecting.size) this.#closedEarly.add(consumerId);
      return;
    }
    consumer.close();
    this._consumers.delete(consumerId);
    const { peerId, sourceType } = consumer.appData;
    const forget = (...maps: ByPeer<unknown>[]) => {
      for (const map of maps) Reflect.deleteProperty(map, peerId);
    };
    switch (sourceType) {
      case ProducerKind.Mic:
        forget(this.PS_peersAudioConsumers, this.PS_peersAudioTracks, this.PS_peersAudioStatus);
        break;
      case ProducerKind.Webcam:
        forget(this.PS_peersVideoConsumers, this.PS_peersVideoTracks);
        break;
      case ProducerKind.ShareScreen:
        forget(this.PS_peersShareScreenConsumers, this.PS_peersSScreenTracks);
        break;
      default:
        if (this.sharedTracks[sourceType] === consumer.track) this.#share(sourceType, null); // else another one's is on
    }
  }

  #share(kind: ProducerKind, track: MediaStreamTrack | null) {
    if (track) this.sharedTracks[kind] = track;
    else Reflect.deleteProperty(this.sharedTracks, kind);
    if (kind === ProducerKind.PresentationAudio) this.#presentation.ME_presentationAudioTrack = track;
    if (kind === ProducerKind.PresentationVideo) this.#presentation.receivePresentation(track);
  }

  #heard(consumerId: string, on: boolean) {
    const consumer = this._consumers.get(consumerId);
    if (!consumer && this.#connecting.size) this.#heardEarly.set(consumerId, on);
    if (consumer?.appData.sourceType === ProducerKind.Mic) this.PS_peersAudioStatus[consumer.appData.peerId] = on;
  }

  #wait(peerId: string, kind: ProducerKind, on: boolean) {
    if (kind === ProducerKind.Mic) this.PS_peersAudioLoader[peerId] = on;
    if (kind === ProducerKind.Webcam || kind === ProducerKind.ShareScreen) this.PS_peersVideoLoader[peerId] = on;
  }

  #markDisabled(peerId: string, manual: boolean) {
    this.PS_peersVideoDisabledLocallyStatus[peerId] = true;
    if (manual) this.PS_peersVideoDisabledManually[peerId] = true;
  }
}
