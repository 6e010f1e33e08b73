import { inject, Service } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import type { Person } from "../../room/tiles/person-tile.ts";
import type { CompositorSource } from "../golive/stage-layout.ts";
import { StageSources } from "../golive/stage-sources.ts";
import type { StudioVideo } from "./stage-videos.ts";

/** How long who is gone may take to come back, and their camera after that. Their last picture stays meanwhile. */
const patience = 6000;

const isPerson = (peerId: string) => !peerId.startsWith("WIS_");

/** The people on the stage, with what they send. Who switches the camera off, or leaves, is taken off it. */
@Service()
export class StageCast {
  readonly #room = inject(RoomClient);
  readonly #sources = inject(StageSources);
  readonly #awaited = new Map<string, { until: number; isAway: boolean }>();
  #told: readonly string[] | null = null;

  /** What each person on the stage sends now, by their ids. */
  follow(now: number): ReadonlyMap<string, CompositorSource> {
    for (const peerId of this.#room.placedVideos)
      if (isPerson(peerId) && this.#hasGone(peerId, now)) this.#room.removePeerVideo(peerId);
    const me = this.#room.ME_me?.id ?? "";
    this.#tell(this.#room.placedVideos);
    const people = this.#room.placedVideos.filter(isPerson).flatMap((peerId): Person[] => {
      if (peerId === me) return [null];
      const peer = this.#room.peerOf(peerId);
      return peer ? [peer] : [];
    });
    const { cameras } = this.#sources.collectSources(now, people);
    return new Map(cameras.map((source) => [source.id === "me" ? me : source.id, source]));
  }

  /** Their places are kept for a moment, as after a reload of my page they are there a little later. */
  expectBack(peerIds: readonly string[], now: number) {
    for (const peerId of peerIds) this.#awaited.set(peerId, { until: now + patience, isAway: true });
  }

  /** Asks for each picture in the size of its place. */
  wishFor(videos: readonly StudioVideo[], cast: ReadonlyMap<string, CompositorSource>, scale: number) {
    this.#sources.wishFor(
      videos.flatMap(({ peerId, box }) => {
        const src = cast.get(peerId);
        return src ? [{ src, box: { x: 0, y: 0, w: box.width * scale, h: box.height * scale } }] : [];
      }),
    );
  }

  /** After a lost connection the room is told again. */
  #tell(placed: readonly string[]) {
    if (this.#room.status !== "connected") this.#told = null;
    else if (placed !== this.#told) {
      this.#told = placed;
      void this.#room.tellOnAir(placed.filter(isPerson));
    }
  }

  release() {
    this.#sources.release();
    this.#awaited.clear();
  }

  #hasGone(peerId: string, now: number) {
    const room = this.#room;
    const { ME_me: me, status } = room;
    const peer = room.peerOf(peerId);
    const isMe = peerId === me?.id;
    if (isMe ? room.ME_videoVisible || me?.webcamInProgress : peer?.isProducingVideo) this.#awaited.delete(peerId);
    else if (status !== "connected" || room.isMissing(peerId)) this.expectBack([peerId], now);
    else {
      const awaited = this.#awaited.get(peerId);
      const isAway = !isMe && !peer;
      // Who loads the page again is gone from the room, and then without a camera for a moment.
      if (isAway ? !awaited : awaited?.isAway) this.#awaited.set(peerId, { until: now + patience, isAway });
      return (this.#awaited.get(peerId)?.until ?? 0) <= now;
    }
    return false;
  }
}
