import { inject, NgZone, Service } from "@angular/core";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { playedBy } from "../../room/media/played-by.ts";
import { StagePeople } from "./stage-people.ts";
import { boxInScene, nextId, type StageLayer, wholeStage } from "./studio-frame.ts";

export interface PreparedVideoClip {
  id: number;
  name: string;
  /** An address that shows the clip's first picture. */
  src: string;
  originalSrc: string;
  /** Whether it plays in the stream. */
  isAdded: boolean;
}

export const clipName = "clip";

/**
 * Video files of the broadcaster. One at a time plays over the whole stage. They aren't read into memory, and stay
 * prepared over a break.
 */
@Service()
export class Clips {
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);
  preparedVideoList: readonly PreparedVideoClip[] = [];
  #player: HTMLVideoElement | null = null;
  /** What the clip on air plays, from its first picture on. */
  videoClipStream: MediaStream | null = null;

  constructor() {
    inject(StagePeople).roomLeft.subscribe(() => this.clearVideoClipData());
  }

  get isVideoClipPlaying() {
    return this.videoClipStream !== null;
  }
  /** Whether a clip is on air, or on its way there. */
  get hasVideoClip() {
    return this.#player !== null;
  }

  addVideoToPreparedList(file: File) {
    if (!file.type.startsWith("video/") && !/\.(mkv|mov|mp4|webm)$/i.test(file.name)) {
      this.#toast.toast("Pick a video file.", ToastKind.Warning, 5000);
      return;
    }
    const originalSrc = URL.createObjectURL(file);
    const id = nextId(this.preparedVideoList);
    const clip = { id, name: file.name, src: `${originalSrc}#t=0.1`, originalSrc, isAdded: false };
    this.preparedVideoList = [...this.preparedVideoList, clip];
  }

  toggleVideoClipToStream({ id, isAdded }: PreparedVideoClip) {
    if (isAdded) this.removeVideoClipFromStream(id);
    else this.addVideoClipToStream(id);
  }

  /** Plays a clip, unless another one is playing. */
  addVideoClipToStream(id: number) {
    const clip = this.preparedVideoList.find((one) => one.id === id);
    if (!clip || this.#player) return;
    const player = document.createElement("video");
    this.#player = player;
    this.#mark(id, true);
    player.hidden = true;
    document.body.append(player); // in the page, so that a recording of it has the sound
    player.playsInline = true;
    player.src = clip.originalSrc;
    player.onended = () => this.#zone.run(() => this.removeVideoClipFromStream(id));
    player.onplaying = () =>
      this.#zone.run(() => {
        try {
          this.videoClipStream ??= playedBy(player);
        } catch (error) {
          this.removeVideoClipFromStream(id);
          throw error;
        }
      });
    const fail = (error: unknown) => {
      if (player !== this.#player) return; // it was taken off meanwhile
      console.warn("[studio] no clip", error);
      const text = this.isVideoClipPlaying
        ? "Your video clip has stopped, as the rest of its file can't be read"
        : "This browser can't play the file. Choose an .mp4 or .webm";
      this.removeVideoClipFromStream(id);
      this.#toast.toast(text, ToastKind.Danger, 5000);
    };
    player.onerror = () => this.#zone.run(() => fail(player.error));
    player.play().catch(fail);
  }

  removeVideoClipFromStream(id: number) {
    if (!this.preparedVideoList.some((clip) => clip.id === id && clip.isAdded)) return;
    const player = this.#player;
    this.#player = this.videoClipStream = null;
    this.#mark(id, false);
    player?.pause();
    player?.removeAttribute("src");
    player?.remove();
  }

  /** Takes the clip off the stream that is on it. */
  stopVideoClip() {
    for (const { id } of this.preparedVideoList) this.removeVideoClipFromStream(id);
  }

  deleteVideoClip(id: number) {
    this.removeVideoClipFromStream(id);
    const clip = this.preparedVideoList.find((one) => one.id === id);
    if (clip) URL.revokeObjectURL(clip.originalSrc);
    this.preparedVideoList = this.preparedVideoList.filter((one) => one !== clip);
  }

  clearVideoClipData() {
    for (const { id } of this.preparedVideoList) this.deleteVideoClip(id);
  }

  paintClip(scale: number): StageLayer {
    const box = boxInScene(wholeStage, scale);
    const items = this.isVideoClipPlaying ? [{ source: clipName, box, fit: "cover" as const }] : [];
    return { items, paintings: new Map() };
  }

  #mark(id: number, isAdded: boolean) {
    this.preparedVideoList = this.preparedVideoList.map((clip) => (clip.id === id ? { ...clip, isAdded } : clip));
  }
}
