import { inject, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers, type RoomConsumer } from "./consumers.ts";
import { PictureWishes } from "./picture-wishes.ts";
import { RoomSocket } from "./room-socket.ts";
import { ShownWidths } from "./shown-widths.ts";
import type { Topic } from "./topic.ts";
import { VideoChoice } from "./video-choice.ts";

const top = { spatialLayer: 2, temporalLayer: 2 };

/** The widest places, in dots, for the two smaller sizes, by the kind of picture. */
const smallerUpTo: Partial<Record<ProducerKind, number[]>> = {
  [ProducerKind.ShareScreen]: [480, 960],
  [ProducerKind.PresentationVideo]: [480, 960],
  [ProducerKind.WatchPartyVideo]: [320, 640],
  [ProducerKind.TriviaVideo]: [320, 640],
};

/** Asks for the size (0 to 2) in which each video is received. */
@Service()
export class VideoLayers implements Topic {
  readonly #consumers = inject(Consumers);
  readonly #wishes = inject(PictureWishes);
  readonly #widths = inject(ShownWidths);
  readonly #choice = inject(VideoChoice);
  readonly #socket = inject(RoomSocket);
  /** The sizes that were last asked for, by consumer. */
  readonly #asked = new Map<string, number>();

  /** Whether every picture comes in its best size, however small it is shown. */
  ME_forceTopLayers = false;

  clear() {
    this.#asked.clear();
  }

  /** Asks for other sizes where they would fit better. `isSeen`: whether somebody looks at this page. */
  fitLayers(isSeen: boolean) {
    const consumersLayerData = [...this.#consumers._consumers.values()].flatMap((consumer) => {
      const layers = consumer.kind === "video" && !consumer.paused && this.#layersOf(consumer, isSeen);
      return layers && this.#asked.get(consumer.id) !== layers.spatialLayer
        ? { consumerId: consumer.id, ...layers }
        : [];
    });
    if (!consumersLayerData.length) return;
    for (const { consumerId, spatialLayer } of consumersLayerData) this.#asked.set(consumerId, spatialLayer);
    void this.#socket.attempt("setConsumersPreferredLayers", { consumersLayerData });
  }

  /** The size for a video. Undefined if nobody has said how large it is wanted, so that it stays. */
  #layersOf({ track, appData: { peerId, sourceType } }: RoomConsumer, isSeen: boolean) {
    if (this.ME_forceTopLayers) return top;
    if (sourceType === ProducerKind.Webcam) {
      const size = this.#choice.sizeOf(peerId) ?? this.#wishes.cameraOf(peerId, isSeen);
      return size ? { spatialLayer: size - 1, temporalLayer: size - 1 } : null;
    }
    const width = this.#widths.of(track);
    const most = smallerUpTo[sourceType];
    if (!width || !most) return null;
    return { spatialLayer: most.filter((widest) => width > widest).length, temporalLayer: top.temporalLayer };
  }
}
