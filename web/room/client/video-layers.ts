import { inject, Service } from "@angular/core";
import { Consumers } from "./consumers.ts";
import { RoomSocket } from "./room-socket.ts";
import type { Topic } from "./topic.ts";

export interface ConsumerLayers {
  consumerId: string;
  spatialLayer: number;
  temporalLayer: number;
}

/** Half of a common screen: up to this width the smaller picture of a presentation is as sharp. */
const smallPresentation = 960;

const top = { spatialLayer: 2, temporalLayer: 2 };

/** In which of its sizes (0 to 2) I receive each video. */
@Service()
export class VideoLayers implements Topic {
  readonly #consumers = inject(Consumers);
  readonly #socket = inject(RoomSocket);
  /** The size last asked for, by consumer: the room follows the last wish. */
  readonly #asked = new Map<string, number>();
  readonly #presentationWidths = { screen: 0, stream: 0 };

  /** Every request asks for the best, whatever the caller wants. */
  ME_forceTopLayers = false;

  clear() {
    this.#asked.clear();
  }

  async setConsumerPreferredLayers(consumerId: string, spatialLayer: number, temporalLayer: number) {
    const layers = this.ME_forceTopLayers ? top : { spatialLayer, temporalLayer };
    if (this.#asked.get(consumerId) === layers.spatialLayer) return;
    await this.#ask([{ consumerId, ...layers }], () =>
      this.#socket.attempt("setConsumerPreferredLayers", { consumerId, ...layers }),
    );
  }

  async setLayers(wanted: readonly ConsumerLayers[]) {
    const consumersLayerData = wanted.map((layers) => (this.ME_forceTopLayers ? { ...layers, ...top } : layers));
    await this.#ask(consumersLayerData, () =>
      this.#socket.attempt("setConsumersPreferredLayers", { consumersLayerData }),
    );
  }

  /** What the room refuses can be asked for again. */
  async #ask(wanted: readonly ConsumerLayers[], request: () => Promise<unknown>) {
    for (const { consumerId, spatialLayer } of wanted) this.#asked.set(consumerId, spatialLayer);
    if (await request()) return;
    for (const { consumerId, spatialLayer } of wanted)
      if (this.#asked.get(consumerId) === spatialLayer) this.#asked.delete(consumerId);
  }

  /** Chooses the size of a participant's camera and screen together. */
  async setLayerOfPeer(peerId: string, spatialLayer: number, temporalLayer: number) {
    const screen = this.#consumers.PS_peersShareScreenConsumers[peerId];
    const webcam = this.#consumers.PS_peersVideoConsumers[peerId];
    const layers = { spatialLayer, temporalLayer };
    if (screen && webcam)
      await this.setLayers([
        { consumerId: screen.id, ...layers },
        { consumerId: webcam.id, ...layers },
      ]);
    else if (screen ?? webcam)
      await this.setConsumerPreferredLayers((screen ?? webcam)?.id ?? "", spatialLayer, temporalLayer);
  }

  /** Receives the presentation as wide as it is shown: on the screen, and in a stream that this page sends. */
  async fitPresentation(width: number, place: "screen" | "stream" = "screen") {
    this.#presentationWidths[place] = width;
    const consumer = this.#consumers.presentationConsumer;
    const layer = Math.max(...Object.values(this.#presentationWidths)) > smallPresentation ? 1 : 0;
    if (consumer) await this.setConsumerPreferredLayers(consumer.id, layer, top.temporalLayer);
  }

  async requestTopLayersForAllConsumers() {
    const { PS_peersVideoConsumers: webcams, PS_peersShareScreenConsumers: screens } = this.#consumers;
    const lower = [...Object.values(webcams), ...Object.values(screens)].flatMap((record) =>
      record && this.#asked.get(record.id) !== top.spatialLayer ? { consumerId: record.id, ...top } : [],
    );
    if (lower.length) await this.setLayers(lower);
  }
}
