import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { GroupList } from "./group-list.ts";
import { RoomSession } from "./session.ts";

/** The people whom a conference shows in full size. */
@Service()
export class VideoChoice {
  readonly #session = inject(RoomSession);
  readonly #groups = inject(GroupList);

  ME_isShowGroupOnlyVideo = false;
  ME_isShowStageOnlyVideo = false;

  clear() {
    this.ME_isShowGroupOnlyVideo = this.ME_isShowStageOnlyVideo = false;
  }

  /** The size of somebody's camera, as in a wish; null while nobody is chosen. */
  sizeOf(peerId: string) {
    const { ME_isShowGroupOnlyVideo: groupOnly, ME_isShowStageOnlyVideo: stageOnly } = this;
    if (this.#session.Event_mode !== EventKind.Conference || !(groupOnly || stageOnly)) return null;
    const { GS_panelGroupPeers, GS_myGroupPeers } = this.#groups;
    const shown = [...(stageOnly ? GS_panelGroupPeers : []), ...(groupOnly ? GS_myGroupPeers : [])];
    return shown.some(({ id }) => id === peerId) ? 3 : 1;
  }
}
