import type { MovingPicture } from "./moving-picture.ts";
import { closePainting, pictureOfPainting } from "./painting.ts";
import type { CountListener, Mixer } from "./picture-mixer.ts";
import { paintScene, type PictureOf } from "./scene-painter.ts";
import type { Scene } from "./scene.ts";

const tellEvery = 100;

/**
 * A clock in a worker, as a page's own timers rest while its window is hidden. After each beat it hears how long that
 * has kept the page busy, and then leaves the page alone for as long.
 */
const clock = new Blob([
  `let beat, waits;
  onmessage = ({ data: { rate, busy } }) => {
    setTimeout(() => (waits = false), busy);
    if (!rate) return;
    clearInterval(beat);
    beat = setInterval(() => waits || postMessage((waits = true)), 1000 / rate);
  };`,
]);

const hasPicture = (video: HTMLVideoElement) => video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;

/** Like `PictureMixer`, but on a canvas of the page, for browsers that give a worker no pictures. */
export class CanvasMixer implements Mixer {
  readonly #canvas = document.createElement("canvas");
  readonly #context = this.#canvas.getContext("2d", { alpha: false });
  readonly #clock = new Worker(URL.createObjectURL(clock));
  /** Videos that have had a picture, by the names of their tracks. */
  readonly #videos = new Map<string, HTMLVideoElement>();
  /** Videos that have no picture yet. Until then the last one of the former track stays. */
  readonly #coming = new Map<string, HTMLVideoElement>();
  readonly #paintings = new Map<string, ImageBitmap | MovingPicture>();
  readonly #told: CountListener;
  #scene: Scene = { width: 1, height: 1, items: [] };
  #rate = 30;
  #count = 0;
  #toldAt = 0;
  readonly track = this.#canvas.captureStream().getVideoTracks()[0] as MediaStreamTrack;

  constructor(told: CountListener) {
    this.#told = told;
    this.#clock.onmessage = () => {
      const began = performance.now();
      try {
        this.#beat();
      } finally {
        this.#clock.postMessage({ busy: performance.now() - began }); // always, or a failure would stop the clock
      }
    };
  }

  async start(rate: number) {
    this.#setRate(rate);
    this.#beat();
  }

  show(scene: Scene, rate: number) {
    this.#scene = scene;
    this.#setRate(rate);
  }

  feed(name: string, track: MediaStreamTrack) {
    const video = document.createElement("video");
    Object.assign(video, { muted: true, playsInline: true, srcObject: new MediaStream([track]) });
    video.play().catch(() => {}); // the track ended at once
    end(this.#coming, name);
    this.#coming.set(name, video);
  }

  paint(name: string, painting: ImageBitmap | MovingPicture) {
    closePainting(this.#paintings.get(name));
    this.#paintings.set(name, painting);
  }

  drop(...names: string[]) {
    for (const name of names) {
      end(this.#coming, name);
      end(this.#videos, name);
      closePainting(this.#paintings.get(name));
      this.#paintings.delete(name);
    }
  }

  snapshot(scene: Scene) {
    const canvas = new OffscreenCanvas(scene.width, scene.height);
    const context = canvas.getContext("2d", { alpha: false });
    if (context) paintScene(context, scene, this.#pictureOf);
    return Promise.resolve(canvas.transferToImageBitmap());
  }

  stop() {
    this.#clock.terminate();
    this.track.stop();
    this.drop(...this.#coming.keys(), ...this.#videos.keys(), ...this.#paintings.keys());
  }

  #setRate(rate: number) {
    if (rate !== this.#rate || !this.#count) this.#clock.postMessage({ rate });
    this.#rate = rate;
  }

  #beat() {
    for (const [name, video] of this.#coming) {
      if (!hasPicture(video)) continue;
      this.#coming.delete(name);
      end(this.#videos, name);
      this.#videos.set(name, video);
    }
    const { width, height } = this.#scene;
    if (this.#canvas.width !== width || this.#canvas.height !== height) Object.assign(this.#canvas, { width, height });
    if (this.#context) paintScene(this.#context, this.#scene, this.#pictureOf);
    this.#count++;
    const now = performance.now();
    if (now - this.#toldAt < tellEvery && !this.#scene.isSampled) return;
    this.#toldAt = now;
    this.#told({ made: this.#count, painted: this.#count, seen: [...this.#videos.keys()] });
  }

  readonly #pictureOf: PictureOf = (source, _, elapsed) => {
    const painting = this.#paintings.get(source);
    if (painting) return pictureOfPainting(painting, elapsed);
    const video = this.#videos.get(source);
    if (!video || !hasPicture(video)) return undefined;
    return { image: video, width: video.videoWidth, height: video.videoHeight };
  };
}

function end(videos: Map<string, HTMLVideoElement>, name: string) {
  const video = videos.get(name);
  if (video) video.srcObject = null;
  videos.delete(name);
}
