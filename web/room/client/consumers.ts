import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { insist } from "../../core/insist.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { MediaConnection } from "./media-connection.ts";
import { Presentation } from "./presentation.ts";
import { RoomSocket } from "./room-socket.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { WorkQueues } from "./work-queues.ts";

export interface ConsumerRecord {
  id: string;
  track: MediaStreamTrack;
  /** In how many sizes it is sent, if the room says so. */
  sizes?: number | undefined;
}
/** A consumer's `appData`: whose media it is, and of what kind. */
interface Origin extends types.AppData {
  peerId: string;
  sourceType: ProducerKind;
  sizes?: number | undefined;
}
export type RoomConsumer = types.Consumer<Origin>;
type ByPeer<T> = Record<string, T | undefined>;

const queueCount = 5;

/** Browsers keep in step what comes as one stream: lips and voice, a film and its sound. */
const streamOf = (peerId: string, kind: ProducerKind) =>
  kind === ProducerKind.Mic || kind === ProducerKind.Webcam ? peerId : `${peerId}-${kind.replace(/Audio|Video/, "")}`;

/** The key of what a person sends of one kind. */
export const keyOf = (peerId: string, kind: ProducerKind) => `${peerId} ${kind}`;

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

  /** What is shown to the whole room, whoever sends it: a studio's programme, a film, or a presentation. */
  sharedTracks: Partial<Record<ProducerKind, MediaStreamTrack>> = {};

  /** Whether a person's tile waits for their sound, or their picture. */
  PS_peersAudioLoader: ByPeer<boolean> = {};
  PS_peersVideoLoader: ByPeer<boolean> = {};
  /** Whether a person's sound arrives and isn't paused. */
  PS_peersAudioStatus: ByPeer<boolean> = {};
}

/** Everything that I receive, each kind of each person's media once. `Receiving` decides what that is. */
@Service()
export class Consumers extends ConsumersFields implements Topic {
  readonly #presentation = inject(Presentation);
  readonly #media = inject(MediaConnection);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  readonly #audioQueues = new WorkQueues(queueCount);
  readonly #videoQueues = new WorkQueues(queueCount);
  readonly #byOrigin = new Map<string, RoomConsumer>();
  readonly #connecting = new Map<string, Promise<void>>();
  /** Ids of consumers that were closed before this page knew them. */
  readonly #closedEarly = new Set<string>();
  /** Whether consumers were paused before this page knew them, by their ids. */
  readonly #heardEarly = new Map<string, boolean>();

  readonly notifications = {
    consumerClosed: ({ consumerId }) => this.#close(consumerId),
    consumerPaused: ({ consumerId }) => this.#heard(consumerId, false),
    consumerResumed: ({ consumerId }) => this.#heard(consumerId, true),
    peerClosed: ({ peerId }) => {
      for (const { id, appData } of [...this._consumers.values()]) if (appData.peerId === peerId) this.#close(id);
    },
  } satisfies NotificationHandlers;

  clear() {
    this.#byOrigin.clear();
    this.#connecting.clear();
    this.#closedEarly.clear();
    this.#heardEarly.clear();
    Object.assign(this, new ConsumersFields());
  }

  get canReceive() {
    return this._recvTransport !== null && this.#media.device?.loaded === true;
  }

  consumerOf(peerId: string, kind: ProducerKind) {
    return this.#byOrigin.get(keyOf(peerId, kind));
  }

  /**
   * Removes a picture that isn't sent just now, as its last frame would stand still, or brings it back. A voice stays:
   * some browsers wouldn't let it begin again without a press.
   */
  markSent(peerId: string, kind: ProducerKind, isSent: boolean) {
    const tracks = this.#picturesOf(kind);
    if (!tracks || (tracks[peerId] !== undefined) === isSent) return;
    const consumer = this.consumerOf(peerId, kind);
    if (!isSent) Reflect.deleteProperty(tracks, peerId);
    else if (consumer) tracks[peerId] = consumer.track;
  }

  /** Receives what somebody sends, or pauses it for this page. Rejects with the room's refusal. */
  async bringConsumer(peerId: string, kind: ProducerKind, isWanted: boolean) {
    const consumer = this.consumerOf(peerId, kind);
    if (!consumer) return this.connectConsumer(peerId, kind);
    const request = () =>
      this.#socket.request(isWanted ? "resumeConsumer" : "pauseConsumer", { consumerId: consumer.id });
    try {
      await insist(request, this.#stay.signal);
    } catch (error) {
      if (codeOf(error) !== "CONSUMER_GONE") throw error;
      this.#close(consumer.id);
    }
    if (consumer.closed) return;
    if (isWanted) consumer.resume();
    else consumer.pause();
  }

  /**
   * Resolves when the media is there, or at once if there is nothing to do. Tries again after a passing failure.
   * Rejects with the room's refusal.
   */
  async connectConsumer(peerId: string, kind: ProducerKind): Promise<void> {
    const transport = this._recvTransport;
    if (!transport || !this.canReceive) return;
    const existing = this.consumerOf(peerId, kind);
    if (existing) {
      this.#store(existing);
      return;
    }
    const key = keyOf(peerId, kind);
    const connecting = this.#connecting.get(key) ?? this.#begin(transport, peerId, kind);
    this.#connecting.set(key, connecting);
    return connecting;
  }

  async #begin(transport: types.Transport, peerId: string, kind: ProducerKind) {
    this.#wait(peerId, kind, true);
    const { signal } = this.#stay;
    const queues = kind === ProducerKind.Mic ? this.#audioQueues : this.#videoQueues;
    try {
      const connect = () => (signal.aborted ? Promise.resolve() : this.#connect(transport, peerId, kind));
      await insist(() => queues.add(connect), signal);
    } finally {
      if (!signal.aborted) {
        this.#connecting.delete(keyOf(peerId, kind));
        this.#wait(peerId, kind, false);
      }
    }
  }

  async #connect(transport: types.Transport, peerId: string, kind: ProducerKind): Promise<void> {
    const { signal } = this.#stay;
    const offer = await this.#socket.request("connectConsumer", { peerId, connectionType: kind });
    const consumer = await transport.consume<Origin>({
      id: offer.id,
      producerId: offer.producerId,
      kind: offer.kind,
      rtpParameters: offer.rtpParameters as types.RtpParameters,
      streamId: streamOf(peerId, kind),
      appData: { ...offer.appData, sizes: offer.sizes },
    });
    if (signal.aborted) return;
    this._consumers.set(consumer.id, consumer);
    this.#heard(consumer.id, this.#heardEarly.get(consumer.id) ?? !offer.producerPaused);
    if (this.#closedEarly.delete(consumer.id)) this.#close(consumer.id);
    else
      await this.#socket.request("resumeConsumer", { consumerId: consumer.id }).catch((error: unknown) => {
        this.#close(consumer.id); // or the next try finds it, though nothing comes through
        if (codeOf(error) !== "CONSUMER_GONE") throw error;
      });
    if (signal.aborted) return;
    if (consumer.closed) return this.#connect(transport, peerId, kind); // they may send again by now
    this.#store(consumer);
  }

  #store(consumer: RoomConsumer) {
    const { track, id } = consumer;
    const { peerId, sourceType, sizes } = consumer.appData;
    const record = { id, track, sizes };
    this.#byOrigin.set(keyOf(peerId, sourceType), consumer);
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
    if (this.consumerOf(peerId, sourceType) === consumer) this.#byOrigin.delete(keyOf(peerId, sourceType));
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
        if (this.sharedTracks[sourceType] === consumer.track) this.#share(sourceType, null); // unless it is another's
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

  #picturesOf(kind: ProducerKind): ByPeer<MediaStreamTrack> | null {
    switch (kind) {
      case ProducerKind.Webcam:
        return this.PS_peersVideoTracks;
      case ProducerKind.ShareScreen:
        return this.PS_peersSScreenTracks;
      default:
        return null;
    }
  }
}
