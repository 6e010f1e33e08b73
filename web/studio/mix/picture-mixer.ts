import { PicturePipeline, type SentPictures } from "../../room/media/picture-pipeline.ts";
import type { MovingPicture } from "./moving-picture.ts";
import type { Scene } from "./scene.ts";

/** The number of pictures so far. Where nothing has changed, the last painted one was sent again. */
export interface PictureCount {
  made: number;
  painted: number;
  /** The names of tracks that have brought a picture. */
  seen: readonly string[];
}
/** Called about ten times a second, as a hidden page has no such timer of its own. */
export type CountListener = (count: PictureCount) => void;

/** An order for the mixer's worker. Of each field the latest value holds. */
export interface MixerOrder {
  scene?: Scene;
  /** Pictures a second. */
  rate?: number;
  /** New tracks, also in place of former ones. */
  feeds?: Record<string, SentPictures>;
  paintings?: Record<string, ImageBitmap | MovingPicture>;
  /** Names whose pictures aren't needed any more. */
  dropped?: string[];
  /** Gets the number of pictures about ten times a second. */
  told?: MessagePort;
  snapshot?: { scene: Scene; to: MessagePort };
}

/** Makes one video track from others and from painted pictures, each at its place in a scene. */
export interface Mixer {
  readonly track: MediaStreamTrack;
  /** Resolves if the picture stands still for good. */
  readonly failure?: Promise<Error>;
  /** Resolves with the first picture of the last scene. `rate`: pictures a second. */
  start(rate: number): Promise<void>;
  show(scene: Scene, rate: number): void;
  /** Adds a track, which isn't stopped here. Until its first picture comes, its predecessor's last one stays. */
  feed(name: string, track: MediaStreamTrack): void;
  paint(name: string, painting: ImageBitmap | MovingPicture): void;
  drop(...names: string[]): void;
  /** A picture of any scene, with what there is now. */
  snapshot(scene: Scene): Promise<ImageBitmap>;
  stop(): void;
}

/** Mixes in a worker at its own pace, even if the page is hidden or busy. */
export class PictureMixer implements Mixer {
  static readonly isSupported = PicturePipeline.isSupported;

  readonly #pictures = new PicturePipeline<MixerOrder>(
    new Worker(new URL("./picture-mixer.worker", import.meta.url), { type: "module" }),
  );
  readonly #told = new MessageChannel();
  readonly track = this.#pictures.track;
  readonly failure = this.#pictures.failure;

  constructor(told: CountListener) {
    this.#told.port1.onmessage = ({ data }: MessageEvent<PictureCount>) => told(data);
  }

  async start(rate: number) {
    await this.#pictures.start([], { rate, told: this.#told.port2 }, [this.#told.port2]);
  }

  show(scene: Scene, rate: number) {
    this.#pictures.order({ scene, rate });
  }

  feed(name: string, track: MediaStreamTrack) {
    const pictures = this.#pictures.picturesOf(track);
    this.#pictures.order({ feeds: { [name]: pictures } }, [pictures]);
  }

  paint(name: string, painting: ImageBitmap | MovingPicture) {
    this.#pictures.order({ paintings: { [name]: painting } }, "root" in painting ? [] : [painting]);
  }

  drop(...names: string[]) {
    this.#pictures.order({ dropped: names });
  }

  snapshot(scene: Scene): Promise<ImageBitmap> {
    const { port1, port2 } = new MessageChannel();
    this.#pictures.order({ snapshot: { scene, to: port2 } }, [port2]);
    return new Promise((taken) => {
      port1.onmessage = ({ data }: MessageEvent<ImageBitmap>) => {
        port1.close();
        taken(data);
      };
    });
  }

  stop() {
    this.#pictures.stop();
    this.#told.port1.close();
  }
}
