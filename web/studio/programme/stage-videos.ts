import { inject, Service } from "@angular/core";
import type { VideoAspectRatio } from "../../../protocol/brand-record.ts";
import type { Box } from "../../core/boxes.ts";
import { Peers } from "../../room/client/peers.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { CompositorSource } from "../golive/stage-layout.ts";
import { avatarPainting } from "../golive/tile-pictures.ts";
import type { Painting } from "../mix/painting.ts";
import { StagePeople } from "./stage-people.ts";
import { boxInScene, shapeOf, type StageItem, type StageLayer, wholeStage } from "./studio-frame.ts";
import { StudioLook } from "./studio-look.ts";
import { getVideoPosition } from "./video-grid.ts";

export interface StudioVideo {
  peerId: string;
  box: Box;
  /** Whether it has no background. */
  isKeyed: boolean;
}

/** The name of somebody's picture in the mixer. */
export const videoName = (peerId: string) => `video ${peerId}`;

/** Where people and web inputs are on the stage: in a grid, or where the broadcaster has put them. */
@Service()
export class StageVideos {
  readonly #people = inject(StagePeople);
  readonly #look = inject(StudioLook);
  readonly #peers = inject(Peers);
  readonly #session = inject(RoomSession);
  readonly #names = new Map<string, string>();
  /** Later ones are in front of earlier ones. */
  videos: readonly StudioVideo[] = [];
  /** Whether everybody keeps their place when somebody comes or goes. */
  isSetCustomVideoLayout = false;
  /** The videos while they are being moved. The stream changes when that is saved. */
  #draft: readonly StudioVideo[] | null = null;
  #followed: { placed: readonly string[]; ratio: VideoAspectRatio } = { placed: [], ratio: "16/9" };

  get videoAspectRatio() {
    return this.#look.config.aspectRatio;
  }
  get isVideoLayoutEditMode() {
    return this.#draft !== null;
  }

  changeVideoAspectRatio(aspectRatio: VideoAspectRatio) {
    if (aspectRatio !== this.videoAspectRatio) this.#look.change({ aspectRatio });
  }

  editVideoLayout() {
    this.#draft = this.videos;
  }

  saveVideoLayout() {
    this.#place(this.#draft ?? this.videos, true);
  }

  resetVideoLayout() {
    this.#place(this.#inGrid(), false);
  }

  /** Lets all videos fill the stage, the last one on top. */
  setFullStageVideoLayout() {
    this.#place(
      this.videos.map((video) => ({ ...video, box: wholeStage })),
      true,
    );
  }

  /** Brings back the videos after a reload or a break. */
  restoreVideos(videos: readonly StudioVideo[], isCustom: boolean) {
    this.#followed = { placed: videos.map(({ peerId }) => peerId), ratio: this.videoAspectRatio };
    this.#people.placedVideos = this.#followed.placed;
    this.#people.takenOff.clear();
    this.#place(videos, isCustom);
  }

  /** Finds places for newcomers, and new ones for the others when somebody has left or the ratio has changed. */
  followPlacedVideos() {
    const { placedVideos: placed } = this.#people;
    const { videoAspectRatio: ratio } = this;
    const before = this.#followed;
    if (placed === before.placed && ratio === before.ratio) return;
    this.#followed = { placed, ratio };
    const { takenOff } = this.#people;
    this.videos = this.videos.filter(({ peerId }) => !takenOff.has(peerId));
    takenOff.clear();
    const grid = this.#inGrid();
    const inShape = (box: Box) => (ratio === before.ratio ? box : { ...box, width: box.height * shapeOf(ratio) });
    const follow = (videos: readonly StudioVideo[]) => {
      if (!this.isSetCustomVideoLayout) return grid;
      return grid.map((video) => {
        const known = videos.find(({ peerId }) => peerId === video.peerId);
        return known ? { ...video, box: inShape(known.box) } : video;
      });
    };
    this.#draft = this.#draft && follow(this.#draft);
    this.videos = follow(this.videos);
  }

  /** Paints the videos. People without a camera are shown by their initials. */
  paintVideos(scale: number, isDraft: boolean, cast: ReadonlyMap<string, CompositorSource>): StageLayer {
    const shown = (isDraft && this.#draft) || this.videos;
    const paintings = new Map<string, Painting>();
    const items = shown.map(({ peerId, box, isKeyed }): StageItem => {
      const place = boxInScene(box, scale);
      const person = cast.get(peerId);
      const initials = person && avatarPainting(person.label, place.w, place.h);
      if (initials) paintings.set(initials.name, initials);
      return {
        source: initials && !person.hasPicture ? initials.name : videoName(peerId),
        ...(initials && !isKeyed && { standIn: initials.name }),
        box: place,
        fit: "cover",
        ...(isDraft && this.#draft && { placing: this.#placingOf(peerId, box) }),
      };
    });
    return { items, paintings };
  }

  /** Somebody's name, even while they are gone for a moment. */
  nameOf(peerId: string) {
    const { ME_me: me } = this.#session;
    const person = me?.id === peerId ? me : this.#peers.peerOf(peerId);
    if (person) this.#names.set(peerId, person.displayName);
    return this.#names.get(peerId) ?? "Web input";
  }

  #placingOf(peerId: string, box: Box) {
    const move = (moved: Box) => {
      this.#draft = this.#draft?.map((video) => (video.peerId === peerId ? { ...video, box: moved } : video)) ?? null;
    };
    return { name: this.nameOf(peerId), box, move, shape: shapeOf(this.videoAspectRatio) };
  }

  #place(videos: readonly StudioVideo[], isCustom: boolean) {
    this.videos = videos;
    this.#draft = null;
    this.isSetCustomVideoLayout = isCustom;
  }

  /** All videos in a grid. Newcomers lose their background if that is switched on; the others stay as they are. */
  #inGrid(): StudioVideo[] {
    const { placed, ratio } = this.#followed;
    return placed.map((peerId, index) => ({
      peerId,
      box: getVideoPosition(index, placed.length, ratio),
      isKeyed: this.videos.find((video) => video.peerId === peerId)?.isKeyed ?? this.#look.config.isChromaKeyFilter,
    }));
  }
}
