import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import type { NotificationHandlers } from "../../../protocol/room/room.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";

/** The people in the programme that this page makes. The code that makes it loads only for its director. */
@Service()
export class StagePeople implements Topic {
  readonly #session = inject(RoomSession);
  /** The ids of people on the stage, in the order of their places. */
  placedVideos: readonly string[] = [];
  /** People who were taken off since the stage was last arranged. If they are back, they count as new. */
  readonly takenOff = new Set<string>();
  /** Emits when I have left the room, and with it the programme. */
  readonly roomLeft = new Subject<void>();

  readonly notifications = {
    peerClosed: ({ peerId, isRemoved }) => {
      if (isRemoved) this.removePeerVideo(peerId); // all others may come back, and keep their place for a moment
    },
  } satisfies NotificationHandlers;

  forget() {
    this.placedVideos = [];
    this.takenOff.clear();
    this.roomLeft.next();
  }

  get addedPeersList(): Readonly<Record<string, true | undefined>> {
    return Object.fromEntries(this.placedVideos.map((id) => [id, true]));
  }
  get isMyVideoAdded() {
    return this.placedVideos.includes(this.#myId);
  }

  addPeerVideo(peerId: string) {
    if (!this.placedVideos.includes(peerId)) this.placedVideos = [...this.placedVideos, peerId];
  }
  removePeerVideo(peerId: string) {
    if (!this.placedVideos.includes(peerId)) return;
    this.placedVideos = this.placedVideos.filter((id) => id !== peerId);
    this.takenOff.add(peerId);
  }
  addMyVideo() {
    this.addPeerVideo(this.#myId);
  }
  removeMyVideo() {
    this.removePeerVideo(this.#myId);
  }

  get #myId() {
    return this.#session.ME_me?.id ?? "";
  }
}
