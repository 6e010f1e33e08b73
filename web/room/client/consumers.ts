import { Service } from "@angular/core";
import type { types } from "mediasoup-client";
import { Subject } from "rxjs";
import type { ProducerKind } from "../../../protocol/enumerations.ts";
import { notBuilt } from "./not-built.ts";

export interface ConsumerRecord {
  id: string;
  track: MediaStreamTrack;
}
export interface ShareScreenQueueEntry {
  peerId: string;
  videoTrack: MediaStreamTrack | null;
}
export interface ConsumerLayers {
  consumerId: string;
  spatialLayer: number;
  temporalLayer: number;
}
type ByPeer<T> = Record<string, T | undefined>;

/** All that I receive. */
@Service()
export class Consumers {
  _recvTransport: types.Transport | null = null;
  /** `appData.peerId` names whose media it is. */
  _consumers = new Map<string, types.Consumer>();
  _dataConsumers = new Map<string, types.DataConsumer>();

  PS_peersAudioTracks: ByPeer<MediaStreamTrack> = {};
  PS_peersVideoTracks: ByPeer<MediaStreamTrack> = {};
  PS_peersSScreenTracks: ByPeer<MediaStreamTrack> = {};
  PS_peersAudioConsumers: ByPeer<ConsumerRecord> = {};
  PS_peersVideoConsumers: ByPeer<ConsumerRecord> = {};
  PS_peersShareScreenConsumers: ByPeer<ConsumerRecord> = {};

  /** True while a tile waits for its sound, its picture. */
  PS_peersAudioLoader: ByPeer<boolean> = {};
  PS_peersVideoLoader: ByPeer<boolean> = {};
  PS_peersAudioStatus: ByPeer<boolean> = {};

  /** Whose video this page has switched off; and whether its user asked for that. */
  PS_peersVideoDisabledLocallyStatus: ByPeer<boolean> = {};
  PS_peersVideoDisabledManually: ByPeer<boolean> = {};

  /** Every layer request asks for the best. */
  ME_forceTopLayers = false;

  /** Shared screens in their order; the first is shown large. */
  ME_shareScreenPeerList: ShareScreenQueueEntry[] = [];
  ME_fullShareScreenPeerId: string | null = null;

  numberOfPeersInEchoCancellationList = 0;
  isEchoDetectorPopupVisible = false;
  readonly _echoMenuSubject = new Subject<"open" | "close">();

  connectConsumer = notBuilt as (peerId: string, kind: ProducerKind) => Promise<void>;
  _pauseConsumer = notBuilt as (consumer: types.Consumer, manual?: boolean) => Promise<void>;
  _resumeConsumer = notBuilt as (consumer: types.Consumer) => Promise<void>;

  disablePeerVideoLocally = notBuilt as (peerId: string, manual?: boolean) => Promise<void>;
  disablePeersVideoLocally = notBuilt as (peerIds: readonly string[]) => void;
  enablePeerVideoLocally = notBuilt as (peerId: string) => Promise<void>;
  enablePeersVideoLocally = notBuilt as (peerIds: readonly string[], respectManual?: boolean) => Promise<void>;

  setConsumerPreferredLayers = notBuilt as (
    consumerId: string,
    spatialLayer: number,
    temporalLayer: number,
  ) => Promise<void>;
  setLayers = notBuilt as (layers: ConsumerLayers[]) => Promise<void>;
  setLayerOfPeer = notBuilt as (peerId: string, spatialLayer: number, temporalLayer: number) => Promise<void>;
  requestTopLayersForAllConsumers = notBuilt as () => Promise<void>;

  addToShareScreenQueueList = notBuilt as (entry: ShareScreenQueueEntry) => void;
  addPeerToStartInShareScreenQueueList = notBuilt as (entry: ShareScreenQueueEntry) => void;
  removeFromShareScreenQueueList = notBuilt as (peerId: string) => void;

  changeEchoCancellationState = notBuilt as (peerId: string) => Promise<void>;
  startEchoCancellation = notBuilt as (peerId: string) => Promise<void>;
  stopEchoCancellation = notBuilt as (peerId: string) => Promise<void>;
  toggleEchoDetectorPopup = notBuilt as () => void;
}
