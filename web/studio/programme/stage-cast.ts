import { inject, NgZone, Service } from "@angular/core";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { Person } from "../../room/tiles/person-tile.ts";
import type { CompositorSource } from "../golive/stage-layout.ts";
import { StageSources } from "../golive/stage-sources.ts";
import type { StudioVideo } from "./stage-videos.ts";
import { isWebInput } from "./web-inputs.ts";

/** Milliseconds that somebody may take to come back, and then their camera. Their last picture stays. */
const patience = 6000;

const isPerson = (peerId: string) => !isWebInput(peerId);

/** The people on the stage, with what they send. Whoever leaves is taken off it. Others may have no camera. */
@Service()
export class StageCast {
  readonly #room = inject(RoomClient);
  readonly #sources = inject(StageSources);
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);
  /** People who are awaited: until when, and whether their camera was on. After a reload only mine is known. */
  readonly #awaited = new Map<string, { until: number; hadCamera: boolean | undefined }>();
  readonly #names = new Map<string, string>();
  #told: readonly string[] | null = null;
  /** What each person on the stage sends now, by their ids. */
  members: ReadonlyMap<string, CompositorSource> = new Map();

  follow(now: number) {
    for (const peerId of this.#room.placedVideos)
      if (isPerson(peerId) && this.#hasGone(peerId, now)) this.#takeOff(peerId);
    this.#tell(this.#room.placedVideos);
    const people = this.#room.placedVideos.filter(isPerson).flatMap((peerId): Person[] => {
      if (peerId === this.#myId) return [null];
      const peer = this.#room.peerOf(peerId);
      return peer ? [peer] : [];
    });
    const { cameras } = this.#sources.collectSources(now, people);
    this.members = new Map(
      cameras.map((source) => {
        const id = source.id === "me" ? this.#myId : source.id;
        this.#names.set(id, source.label);
        return [id, { ...source, hasPicture: source.hasPicture || this.#awaitsCamera(id) }];
      }),
    );
  }

  /** Keeps people's places for a moment, as after a reload of my page they come a little later. */
  expectBack(peerIds: readonly string[], now: number) {
    for (const peerId of peerIds) {
      const hadCamera = this.members.get(peerId)?.hasPicture ?? this.#awaited.get(peerId)?.hadCamera;
      this.#awaited.set(peerId, { until: now + patience, hadCamera });
    }
  }

  /** Asks for each picture in the size of its place. */
  wishFor(videos: readonly StudioVideo[], scale: number) {
    this.#sources.wishFor(
      videos.flatMap(({ peerId, box }) => {
        const src = this.members.get(peerId);
        return src ? [{ src, box: { x: 0, y: 0, w: box.width * scale, h: box.height * scale } }] : [];
      }),
    );
  }

  release() {
    this.#sources.release();
    this.#awaited.clear();
    this.members = new Map();
  }

  /** Takes somebody off the stage, and tells them, as they may come back and think that they are still seen. */
  #takeOff(peerId: string) {
    const name = escapeMarkup(this.#names.get(peerId) ?? "Somebody");
    this.#room.removePeerVideo(peerId);
    const text = `${name} has left and is off the stage. Add them again when they are back`;
    this.#zone.run(() => this.#toast.toast(text, ToastKind.Warning, 8000));
  }

  /** Tells the room who is on air, if this page sends the programme. Again when that begins anew. */
  #tell(placed: readonly string[]) {
    if (!this.#room.sendsProgramme) this.#told = null;
    else if (placed !== this.#told) {
      this.#told = placed;
      void this.#room.tellOnAir(placed.filter(isPerson));
    }
  }

  #hasGone(peerId: string, now: number) {
    const { status, ME_videoVisible } = this.#room;
    const peer = this.#room.peerOf(peerId);
    const isMe = peerId === this.#myId;
    const isLost = status !== "connected" || this.#room.isMissing(peerId);
    const isHere = isMe || peer !== undefined;
    if (isLost || (!isHere && !this.#awaited.has(peerId))) this.expectBack([peerId], now);
    const isOver = (this.#awaited.get(peerId)?.until ?? 0) <= now;
    const isComplete = isMe ? ME_videoVisible : peer?.isProducingVideo;
    if (!isLost && isHere && (isOver || isComplete)) this.#awaited.delete(peerId);
    return !isHere && isOver;
  }

  #awaitsCamera(peerId: string) {
    const isMineWanted = peerId === this.#myId && this.#room.initialWebcamStatus;
    const awaited = this.#awaited.get(peerId);
    return awaited !== undefined && (awaited.hadCamera ?? isMineWanted);
  }

  get #myId() {
    return this.#room.ME_me?.id ?? "";
  }
}
