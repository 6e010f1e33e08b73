import { PicturePipeline, type SentPictures } from "../../room/media/picture-pipeline.ts";
import type { MovingPicture } from "./moving-picture.ts";
import type { Scene } from "./scene.ts";

/** So far. Where nothing has changed, the picture that was painted last goes out again. */
export interface PictureCount {
  made: number;
  painted: number;
  /** Which tracks have brought a picture, by their names. */
  seen: readonly string[];
}
/** Called about ten times a second. A hidden page has no such timer of its own. */
export type CountListener = (count: PictureCount) => void;

/** What the mixer's worker is told. Of each member the latest holds. */
export interface MixerOrder {
  scene?: Scene;
  /** Pictures a second. */
  rate?: number;
  /** Newcomers, and those who bring another track. */
  feeds?: Record<string, SentPictures>;
  paintings?: Record<string, ImageBitmap | MovingPicture>;
  /** Of these no picture is kept. */
  dropped?: string[];
  /** Hears about ten times a second how many pictures there were. */
  told?: MessagePort;
  snapshot?: { scene: Scene; to: MessagePort };
}

/** Makes one video track of others and of painted pictures, each at its place in a scene. */
export interface Mixer {
  readonly track: MediaStreamTrack;
  /** Resolves when the picture stands still for good. */
  readonly failure?: Promise<Error>;
  /** Resolves with the first picture, of the scene that was shown last. `rate`: pictures a second. */
  start(rate: number): Promise<void>;
  show(scene: Scene, rate: number): void;
  /** The track stays its owner's. Until its first picture comes, the last one of its predecessor stays. */
  feed(name: string, track: MediaStreamTrack): void;
  paint(name: string, painting: ImageBitmap | MovingPicture): void;
  drop(...names: string[]): void;
  /** One picture of any scene, from what there is now. */
  snapshot(scene: Scene): Promise<ImageBitmap>;
  stop(): void;
}

/** A worker paints, at its own pace: the page may be hidden or busy. */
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
