import type {
  DtlsParameters,
  IceCandidate,
  IceParameters,
  MediaKind,
  RtpCapabilities,
  RtpParameters,
  SctpParameters,
  SctpStreamParameters,
} from "mediasoup-client/types";
import type { Listeners } from "../listeners.ts";

/** Most bits per second that a page may send, far more than it needs. */
export const mostBitrate = 50_000_000;
/** Packets a second, for an engine in the thread of the back end: small ones cost as much as large ones. */
export const mostPackets = 10_000;

/** The addresses at which pages find an engine. They are asked for each time, as a machine's addresses change. */
export interface MediaAddresses {
  /** The addresses at which an engine listens. */
  own(): string[];
  /** The addresses that a page tries, for an engine that listens at these. */
  told(open: IceCandidate[]): IceCandidate[];
}

/** For pages of this machine. */
export const thisMachineAlone: MediaAddresses = { own: () => ["127.0.0.1"], told: (open) => open };

/** Forwards what people send to those who want it. */
export interface MediaEngine {
  /** What is printed about it at the start. */
  readonly summary: string;
  /** How many pictures it can forward at a time. */
  readonly mostPictures: number;
  /** Whether it works in the thread that also answers everybody. */
  readonly isInThread: boolean;
  /** The ports that a firewall has to leave open. */
  readonly ports: string;
  /** `picturesEach`: about how many pictures a page of this room watches at a time. */
  openRoom(picturesEach?: number): MediaRouter;
  close(): void;
}

/** The media of one room. */
export interface MediaRouter {
  readonly rtpCapabilities: RtpCapabilities;
  /** The ports of its engine. */
  readonly ports: string;
  /** `direction` is the page's: what it sends, or what it receives. */
  createTransport(direction: "send" | "recv"): Promise<MediaTransport>;
  close(): void;
}

interface Closable {
  readonly id: string;
  readonly closed: Listeners;
  close(): void;
  stats(): Promise<object>;
}

/**
 * One connection of a page. Closing it closes all that it carries. A page that closes its end doesn't close this one,
 * as it does so both when it leaves and when it has lost the room, and only its socket tells which.
 */
export interface MediaTransport extends Closable {
  readonly direction: "send" | "recv";
  /** Whether the page got through to it, and it to the page. */
  readonly isReached: boolean;
  /** Called after a fault of the engine. The page then needs another connection. */
  readonly lost: Listeners;
  /** Called when more than `mostBitrate` or `mostPackets` comes in, which would take the line from others. */
  readonly flooded: Listeners;
  /** What the page needs to connect. */
  readonly parameters: {
    id: string;
    iceParameters: IceParameters;
    iceCandidates: IceCandidate[];
    dtlsParameters: DtlsParameters;
    sctpParameters?: SctpParameters | undefined;
  };
  connect(dtlsParameters: DtlsParameters): Promise<void>;
  restartIce(): Promise<IceParameters>;
  produce(options: SendOptions): Promise<MediaProducer>;
  produceData(options: DataOptions): Promise<MediaData>;
  consume(producer: MediaProducer, capabilities: RtpCapabilities): Promise<MediaConsumer>;
}

export interface SendOptions {
  kind: MediaKind;
  rtpParameters: RtpParameters;
}

export interface DataOptions {
  sctpStreamParameters: SctpStreamParameters & { streamId: number };
  label?: string | undefined;
  protocol?: string | undefined;
}

/** `paused` changes with the call, and nothing needs to wait for the engine. */
interface Pausable {
  readonly paused: boolean;
  pause(): void;
  resume(): void;
}

/** A microphone, camera or screen that a page sends. */
export interface MediaProducer extends Closable, Pausable {
  readonly kind: MediaKind;
  /** Tells how much of it arrives, from 0 to 10. */
  readonly scored: Listeners<[score: number]>;
}

/** What one page receives of a producer. It begins paused. */
export interface MediaConsumer extends Closable, Pausable {
  readonly kind: MediaKind;
  readonly producerId: string;
  readonly rtpParameters: RtpParameters;
  readonly type: "simple" | "simulcast";
  /** Sets the best picture that is wanted, from 0 on. */
  setPreferredLayers(layers: { spatialLayer: number; temporalLayer?: number | undefined }): void;
  /** Decides, up to 254, which of two streams on a slow line gets its better picture first. Not every engine can. */
  setWeight?(weight: number): void;
}

/** Messages that a page sends. */
export type MediaData = Closable;
