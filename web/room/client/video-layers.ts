import { inject, Service } from "@angular/core";
import { ProducerKind } from "../../../protocol/enumerations.ts";
import { Consumers, type RoomConsumer } from "./consumers.ts";
import { PictureWishes } from "./picture-wishes.ts";
import { RoomSocket } from "./room-socket.ts";
import { ShownWidths } from "./shown-widths.ts";
import type { Topic } from "./topic.ts";
import { VideoChoice } from "./video-choice.ts";

const top = { spatialLayer: 2, temporalLayer: 2 };

/** What comes in two sizes, and up to which width, in dots, the smaller one is as sharp. */
const smallerUpTo: Partial<Record<ProducerKind, number>> = {
  [ProducerKind.ShareScreen]: 960,
  [ProducerKind.PresentationVideo]: 960,
  [ProducerKind.WatchPartyVideo]: 640,
  [ProducerKind.TriviaVideo]: 640,
};

/** In which of its sizes (0 to 2) each video comes in. */
@Service()
export class VideoLayers implements Topic {
  readonly #consumers = inject(Consumers);
  readonly #wishes = inject(PictureWishes);
  readonly #widths = inject(ShownWidths);
  readonly #choice = inject(VideoChoice);
  readonly #socket = inject(RoomSocket);
  /** The size last asked for, by consumer. */
  readonly #asked = new Map<string, number>();

  /** Every picture comes in its best size, however small it is shown. */
  ME_forceTopLayers = false;

  clear() {
    this.#asked.clear();
  }

  /** Asks for the size that suits, where that is another one by now. `isSeen`: somebody looks at this page. */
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

  /** Nothing where nobody has said how large it is wanted: then it stays as it is. */
  #layersOf({ track, appData: { peerId, sourceType } }: RoomConsumer, isSeen: boolean) {
    if (this.ME_forceTopLayers) return top;
    if (sourceType === ProducerKind.Webcam) {
      const size = this.#choice.sizeOf(peerId) ?? this.#wishes.cameraOf(peerId, isSeen);
      return size ? { spatialLayer: size - 1, temporalLayer: size - 1 } : null;
    }
    const width = this.#widths.of(track);
    const most = smallerUpTo[sourceType];
    return width && most ? { spatialLayer: width > most ? 1 : 0, temporalLayer: top.temporalLayer } : null;
  }
}
