import { inject, Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { isSound, ProducerKind } from "../../../protocol/enumerations.ts";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { codeOf, RoomError } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { fitScreen, holdCameraSizes, screenKinds, screenLayers } from "./camera-layers.ts";
import { GroupList } from "./group-list.ts";
import { MediaConnection } from "./media-connection.ts";
import { Peers } from "./peers.ts";
import { RoomSocket } from "./room-socket.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";

/** Whether sending failed as the connection ended. What is still wanted begins again after a reconnect. */
export const endedWithConnection = (error: unknown) => ["LOST", "LEFT"].includes(codeOf(error) ?? "");

export type ProducerScore = readonly { score: number }[];

/** How often, in milliseconds, the size of a shared window is looked at. */
const windowInterval = 2000;

/** How a source is sent: all sound but a voice in stereo, and again what was lost of it, as always with pictures. */
const usualOptions = (kind: ProducerKind): types.ProducerCodecOptions =>
  isSound(kind)
    ? { opusNack: true, ...(kind !== ProducerKind.Mic && { opusStereo: true }) }
    : { videoGoogleStartBitrate: 1000 };

/** A copy that is sent as the track itself is: not every browser copies what a track says of itself. */
export const copyOf = (track: MediaStreamTrack) => Object.assign(track.clone(), { contentHint: track.contentHint });

class ProducersFields {
  _sendTransport: types.Transport | null = null;
  _micProducer: types.Producer | null = null;
  _webcamProducer: types.Producer | null = null;
  _shareProducer: types.Producer | null = null;
  _chatDataProducer: types.DataProducer | null = null;
  _botDataProducer: types.DataProducer | null = null;

  /** How well the room receives me, with one entry for each layer. */
  ME_AudioScore: ProducerScore | null = null;
  ME_VideoScore: ProducerScore | null = null;
  ME_ShareScreenScore: ProducerScore | null = null;
}

/** What all senders share. Each kind of media is a topic of its own. */
@Service()
export class Producers extends ProducersFields implements Topic {
  readonly #socket = inject(RoomSocket);
  readonly #peers = inject(Peers);
  readonly #media = inject(MediaConnection);
  readonly #list = inject(GroupList);
  readonly #toast = inject(ToastService);
  readonly #stay = inject(Stay);
  readonly #sent = new Map<string, types.Producer>();
  /** The last change of sizes. The next one waits for it, as the media library would otherwise lose a size. */
  #sizeSet = Promise.resolve();

  readonly notifications = {
    producerScore: ({ producerId, score }) => {
      if (producerId === this._micProducer?.id) this.ME_AudioScore = score;
      if (producerId === this._webcamProducer?.id) this.ME_VideoScore = score;
      if (producerId === this._shareProducer?.id) this.ME_ShareScreenScore = score;
    },
    producerSizeWanted: ({ producerId, largest }) => {
      this.#setSize(async () => this.#sent.get(producerId)?.setMaxSpatialLayer(largest));
    },
    producerStatusChanged: ({ peerId, sourceType, status }) => {
      const peer = this.#peers.peerOf(peerId);
      if (!peer) return;
      switch (sourceType) {
        case ProducerKind.Mic:
          peer.isProducingAudio = status;
          if (!status) this.#peers.setVoiceLevel(peer, 0);
          break;
        case ProducerKind.Webcam:
          peer.isProducingVideo = status;
          this.#peers.countVideos();
          break;
        case ProducerKind.ShareScreen:
          peer.isSharingScreen = status;
          if (status && (!peer.isProducingPrivateShareScreen || peer.iGroupId === this.#list.GS_myGroupId))
            this.#toast.say(`${peer.displayName} shares a screen.`);
          break;
        case ProducerKind.PresentationAudio:
          peer.isProducingPresentationAudio = status;
          break;
        case ProducerKind.PresentationVideo:
          peer.isProducingPresentationVideo = status;
          break;
        default:
      }
    },
  } satisfies NotificationHandlers;

  clear() {
    this.#sent.clear();
    this.#sizeSet = Promise.resolve();
    Object.assign(this, new ProducersFields());
  }

  canSend(kind: "audio" | "video") {
    return this._sendTransport !== null && this.#media.device?.canProduce(kind) === true;
  }

  /** Sends a track. It is stopped if the room refuses or the connection is lost, unless its owner does that. */
  async send(track: MediaStreamTrack, sourceType: ProducerKind, options: Omit<types.ProducerOptions, "track"> = {}) {
    const { signal } = this.#stay;
    try {
      if (!this._sendTransport) throw new RoomError("You are not connected to the event.", "NOT_CONNECTED");
      const appData = { ...options.appData, sourceType };
      const isScreen = screenKinds.includes(sourceType);
      const producer = await this._sendTransport.produce({
        ...(isScreen && { encodings: screenLayers(track.getSettings()) }),
        ...(track.contentHint === "motion" && this.#filmCodec),
        ...options,
        codecOptions: { ...usualOptions(sourceType), ...options.codecOptions },
        track,
        appData,
      });
      if (isScreen) this.#followWindow(producer);
      if (sourceType === ProducerKind.Webcam) this.#setSize(() => holdCameraSizes(producer));
      this.#sent.set(producer.id, producer);
      producer.observer.once("close", () => this.#sent.delete(producer.id));
      if (track.readyState === "ended") setTimeout(() => producer.emit("trackended")); // before anybody listened
      return producer;
    } catch (error) {
      if (options.stopTracks !== false) track.stop();
      throw signal.aborted ? new RoomError("The connection to the event was lost.", "LEFT") : error;
    }
  }

  /** That of films, whose colours VP8 would make too bright. Browser or room may lack it. */
  get #filmCodec() {
    const codec = this.#media.device?.sendRtpCapabilities.codecs?.find(({ mimeType }) => /h264/i.test(mimeType));
    return codec && { codec };
  }

  #setSize(set: () => Promise<void>) {
    this.#sizeSet = this.#sizeSet.then(set).catch((error: unknown) => console.warn("[room] size:", error));
  }

  /** A window may become smaller or larger while it is shared. */
  #followWindow(producer: types.Producer) {
    this.#stay.after(windowInterval, () => {
      if (producer.closed) return;
      this.#setSize(() => fitScreen(producer));
      this.#followWindow(producer);
    });
  }

  /** Stops sending at once, and then tells the room. Rejects with its refusal. */
  async stopSending(producer: types.Producer) {
    producer.close();
    try {
      await this.#socket.request("closeProducer", { producerId: producer.id });
    } catch (error) {
      if (!endedWithConnection(error) && codeOf(error) !== "PRODUCER_GONE") throw error;
    }
  }

  /** The same, without a rejection. */
  async endSending(producer: types.Producer) {
    await this.stopSending(producer).catch((error: unknown) => console.warn("[room] closeProducer:", error));
  }
}
