import { inject, Service } from "@angular/core";
import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import type { Topic } from "../../room/client/topic.ts";
import { type DrawnSet, TriviaPanelState } from "../panel/panel-state.ts";

interface KeptSet {
  isPlayingDrawnSet: boolean;
  drawnSet: DrawnSet | null;
}

/** A game's drawn questions. My page keeps them until the room says that they are gone. */
@Service()
export class RandomTopic implements Topic<KeptSet> {
  readonly #socket = inject(RoomSocket);
  readonly #panel = inject(TriviaPanelState);

  readonly notifications = {
    playVimoriaQuestionIdArrayChanged: (room) => this.#compare(room.playVimoriaPanelQuestionIdArray),
  } satisfies NotificationHandlers;

  applySnapshot({ playVimoriaPanelQuestionIdArray: ids }: RoomSnapshot) {
    if (ids) this.#compare(ids);
  }

  keep(): KeptSet {
    return { isPlayingDrawnSet: this.#panel.TS_PlayVimoriaPanel, drawnSet: this.#panel.drawnSet };
  }

  restore({ isPlayingDrawnSet = false, drawnSet = null }: Partial<KeptSet>) {
    this.#panel.TS_PlayVimoriaPanel = isPlayingDrawnSet;
    this.#panel.drawnSet = drawnSet;
  }

  /** Tells the room which questions will be played. */
  playVimoriaQuestionIdArray(playVimoriaPanelQuestionIdArray: string[]) {
    return this.#socket.request("playVimoriaQuestionIdArray", { playVimoriaPanelQuestionIdArray });
  }

  /** Drops my drawn questions when the room has others, as their game has ended or somebody else has drawn. */
  #compare(ids: readonly string[]) {
    const { drawnSet, TS_PlayVimoriaPanel, TS_showpanel } = this.#panel;
    if (!drawnSet || drawnSet.randomQuestionsBank.every(({ questionId }) => ids.includes(questionId))) return;
    this.#panel.drawnSet = null;
    if (TS_PlayVimoriaPanel && TS_showpanel !== "plalyvimoriapanel") this.#panel.TS_showpanel = "triviamainpanel";
  }
}
