import { inject, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers, type RoomConsumer } from "./consumers.ts";
import { Peers } from "./peers.ts";
import { PictureWishes } from "./picture-wishes.ts";
import { RoomSocket } from "./room-socket.ts";
import { ShownWidths } from "./shown-widths.ts";
import { Stay } from "./stay.ts";
import type { Topic } from "./topic.ts";
import { VideoChoice } from "./video-choice.ts";

interface Layers {
  /** The size, from 0 to 2. */
  spatialLayer: number;
  /** How often a camera's picture moves, if less than it could: a quarter (0) or half as often (1). */
  temporalLayer?: number;
}

const top: Layers = { spatialLayer: 2 };

/** Milliseconds after which a size is asked for again that wasn't given. */
const pause = 10_000;

/** With so many cameras on, pictures are small and move less often, as together they cost much. */
export const crowd = 28;

/** The widest places, in dots, for the two smaller sizes, by the kind of picture. */
const smallerUpTo: Partial<Record<ProducerKind, number[]>> = {
  [ProducerKind.ShareScreen]: [480, 960],
  [ProducerKind.PresentationVideo]: [480, 960],
  [ProducerKind.WatchPartyVideo]: [320, 640],
  [ProducerKind.TriviaVideo]: [320, 640],
};

/** Asks for the size in which each video is received, and how often it moves. */
@Service()
export class VideoLayers implements Topic {
  readonly #consumers = inject(Consumers);
  readonly #peers = inject(Peers);
  readonly #wishes = inject(PictureWishes);
  readonly #widths = inject(ShownWidths);
  readonly #choice = inject(VideoChoice);
  readonly #socket = inject(RoomSocket);
  readonly #stay = inject(Stay);
  /** What was last asked for, by consumer. */
  readonly #asked = new Map<string, Layers>();

  /** Whether every picture comes in its best size, however small it is shown. */
  ME_forceTopLayers = false;

  clear() {
    this.#asked.clear();
  }

  /** Asks for other sizes where they would fit better. `isSeen`: whether somebody looks at this page. */
  fitLayers(isSeen: boolean) {
    const wanted = [...this.#consumers._consumers.values()].flatMap((consumer) => {
      const layers = consumer.kind === "video" && !consumer.paused && this.#layersOf(consumer, isSeen);
      const asked = this.#asked.get(consumer.id);
      if (!layers) return [];
      const isAsked = asked?.spatialLayer === layers.spatialLayer && asked.temporalLayer === layers.temporalLayer;
      return isAsked ? [] : { consumerId: consumer.id, layers };
    });
    if (wanted.length) void this.#ask(wanted);
  }

  async #ask(wanted: { consumerId: string; layers: Layers }[]) {
    for (const { consumerId, layers } of wanted) this.#asked.set(consumerId, layers);
    const consumersLayerData = wanted.map(({ consumerId, layers }) => ({ consumerId, ...layers }));
    if (await this.#socket.attempt("setConsumersPreferredLayers", { consumersLayerData })) return;
    this.#stay.after(pause, () => {
      for (const { consumerId, layers } of wanted)
        if (this.#asked.get(consumerId) === layers) this.#asked.delete(consumerId);
    });
  }

  /** How a video is to come; null if nobody has said how large it is wanted, so that it stays. */
  #layersOf({ track, appData: { peerId, sourceType } }: RoomConsumer, isSeen: boolean) {
    if (this.ME_forceTopLayers) return top;
    if (sourceType === ProducerKind.Webcam) {
      const size = this.#choice.sizeOf(peerId) ?? this.#wishes.cameraOf(peerId, isSeen);
      if (!size) return null;
      const spatialLayer = size - 1;
      // A stream that leaves this page would show that people move less often than itself.
      if (size === 3 || this.#wishes.goesOut(peerId)) return { spatialLayer };
      return { spatialLayer, temporalLayer: this.#peers.PS_peersTotalVideoCount >= crowd ? spatialLayer : 1 };
    }
    const most = smallerUpTo[sourceType];
    if (!most) return top; // a studio's programme
    const width = this.#widths.of(track);
    if (!width) return null;
    return { spatialLayer: most.filter((widest) => width > widest).length };
  }
}
