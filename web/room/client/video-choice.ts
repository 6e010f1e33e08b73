import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { Consumers } from "./consumers.ts";
import { GroupList } from "./group-list.ts";
import { Peers } from "./peers.ts";
import { Session } from "./session.ts";
import { VideoLayers } from "./video-layers.ts";

/** Whose video a conference shows in full. */
@Service()
export class VideoChoice {
  readonly #session = inject(Session);
  readonly #peers = inject(Peers);
  readonly #groups = inject(GroupList);
  readonly #consumers = inject(Consumers);
  readonly #layers = inject(VideoLayers);

  ME_isShowGroupOnlyVideo = false;
  ME_isShowStageOnlyVideo = false;

  clear() {
    this.ME_isShowGroupOnlyVideo = this.ME_isShowStageOnlyVideo = false;
  }

  /** `force` decides again although nothing is filtered: for when a filter goes off. */
  checkVideoVisibleStatus(force = false) {
    const { ME_isShowGroupOnlyVideo: groupOnly, ME_isShowStageOnlyVideo: stageOnly } = this;
    if (this.#session.Event_mode !== EventKind.Conference || !(force || groupOnly || stageOnly)) return;
    const isFiltered = groupOnly || stageOnly;
    const shown = new Set([
      ...(stageOnly ? this.#groups.GS_panelGroupPeers : []),
      ...(groupOnly ? this.#groups.GS_myGroupPeers : []),
    ]);
    const layers = this.#peers.PS_peers.flatMap((peer) => {
      const consumer = this.#consumers.PS_peersVideoConsumers[peer.id];
      const layer = !isFiltered || shown.has(peer) ? 2 : 0;
      return consumer ? { consumerId: consumer.id, spatialLayer: layer, temporalLayer: layer } : [];
    });
    if (layers.length) void this.#layers.setLayers(layers);
  }
}
