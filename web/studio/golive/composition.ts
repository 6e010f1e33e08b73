import { inject, NgZone, Service } from "@angular/core";
import { Subject } from "rxjs";
import { AppClosing } from "../../core/app-closing.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { RoomClient } from "../../room/room-client.ts";
import type { PictureCount } from "../mix/picture-mixer.ts";
import { StreamDesignStore } from "../design/design-store.ts";
import { StreamElementsEngine } from "../design/elements-engine.ts";
import type { PaintedItems } from "../mix/painting.ts";
import { ShownScene } from "../mix/shown-scene.ts";
import { ImageOverlays } from "./image-overlays.ts";
import { DEFAULT_QUALITY_PRESET } from "./quality.ts";
import { layOutStage, type StageTile } from "./stage-layout.ts";
import { sceneOf, sourceName } from "./stage-scene.ts";
import { StageSound } from "./stage-sound.ts";
import { StageSources } from "./stage-sources.ts";

interface CompositionOptions {
  width: number;
  height: number;
  fps: number;
}

const atRest = { fps: 0, drawnFps: 0, cams: 0, hasShare: false, audioLevel: 0 };
const snapshotPatience = 1500;

const optionsOf = ({ width, height, fps }: CompositionOptions) => ({ width, height, fps });

/** One picture and one sound of everything on the webinar's stage. */
@Service()
export class Composition {
  readonly #zone = inject(NgZone);
  readonly #toast = inject(ToastService);
  readonly #closing = inject(AppClosing);
  readonly #room = inject(RoomClient);
  readonly #sources = inject(StageSources);
  readonly #logos = inject(ImageOverlays);
  readonly #design = inject(StreamDesignStore);
  /** Paints the stream design over the stage. */
  readonly streamElements = new StreamElementsEngine();
  running = false;
  /** A new one after each start. */
  stream: MediaStream | null = null;
  options: CompositionOptions = optionsOf(DEFAULT_QUALITY_PRESET);
  stats = { ...atRest };
  /** Whether everybody is received in their largest picture, from the next start on. */
  maxRemoteQuality = false;
  /** Emits the time once a second, while it runs. */
  readonly secondPassed = new Subject<number>();
  readonly started = new Subject<void>();
  /** Emits when the stream has another picture track, so that its sender has to start again. */
  readonly renewed = new Subject<void>();
  readonly stopped = new Subject<void>();

  #starting: Promise<MediaStream> | null = null;
  #shown: ShownScene | null = null;
  #sound: StageSound | null = null;
  /** The last stage, without the stream design. */
  #stage: PaintedItems | null = null;
  readonly #volumes = new Map<string, number>();
  #masterVolume = 1;
  #ticks = 0;
  #counted = { at: 0, made: 0, painted: 0 };

  get videoTrack() {
    return this.stream?.getVideoTracks()[0] ?? null;
  }

  get audioTrack() {
    return this.stream?.getAudioTracks()[0] ?? null;
  }

  /** Resolves once there are pictures. Rejects where the browser can't make any; the next start tries again. */
  start(options: Partial<CompositionOptions> = {}) {
    if (this.#starting) return this.#starting;
    const starting = this.#zone.runOutsideAngular(() => this.#begin({ ...this.options, ...options }));
    starting.catch(() => {
      if (starting === this.#starting) this.stop();
    });
    return (this.#starting = starting);
  }

  stop() {
    if (!this.#starting) return;
    this.#starting = null;
    this.running = false;
    this.stopped.next();
    this.#room.ME_forceTopLayers = false;
    this.#shown?.stop();
    this.#sound?.close();
    this.#sources.release();
    this.#shown = this.#sound = this.#stage = this.stream = null;
    this.streamElements.release();
    this.stats = { ...atRest };
  }

  /** Changes size and rate of the pictures, and resolves once that is done. The stream goes on. */
  async resize(options: CompositionOptions) {
    this.options = optionsOf(options);
    if (!this.running) return;
    const due = this.#ticks + 3;
    while (this.running && this.#ticks < due) await new Promise((next) => setTimeout(next, 50));
  }

  /** Sets a source's volume for this window: 1 leaves it as it is, 0 silences it. */
  setSourceVolume(id: string, volume: number) {
    this.#volumes.set(id, volume);
    this.#sound?.setSourceVolume(id, volume);
  }

  setMasterVolume(volume: number) {
    this.#masterVolume = volume;
    if (this.#sound) this.#sound.volume = volume;
  }

  /** A picture of the stage now, without the stream design; null without one after `patience`. */
  async requestStudioSnapshot(signal?: AbortSignal, patience = snapshotPatience): Promise<ImageBitmap | null> {
    if (!this.#shown || !this.#stage || signal?.aborted) return null;
    const { width, height } = this.options;
    const { items } = this.#stage;
    const givenUp = AbortSignal.any([AbortSignal.timeout(patience), ...(signal ? [signal] : [])]);
    const none = new Promise<null>((done) => givenUp.addEventListener("abort", () => done(null), { once: true }));
    return Promise.race([this.#shown.snapshot({ width, height, items }), none]);
  }

  async #begin(options: CompositionOptions) {
    this.options = options;
    this.#design.load();
    const shown = (this.#shown = new ShownScene(
      (count) => this.#tick(count),
      (track) => this.#zone.run(() => this.#goOn(track)),
    ));
    this.#sound = new StageSound(this.#volumes, this.#masterVolume);
    this.stream = new MediaStream([shown.track, this.#sound.track]);
    this.#counted = { at: performance.now(), made: 0, painted: 0 };
    this.running = true;
    this.#room.ME_forceTopLayers = this.maxRemoteQuality;
    this.#follow();
    await shown.start(options.fps);
    this.started.next();
    console.log(`WebinarCompositor: ${String(options.width)}x${String(options.height)}, ${String(options.fps)} fps`);
    return this.stream;
  }

  /** Goes on after the picture has failed: in another track or, if there is none, only with sound. */
  #goOn(picture: MediaStreamTrack | null) {
    if (!picture) {
      const text = "The picture of your live stream has frozen. Reload the page and go live again";
      this.#toast.tellAtOnce(text, () => void this.#closing.reload());
      return;
    }
    if (this.videoTrack) this.stream?.removeTrack(this.videoTrack);
    this.stream?.addTrack(picture);
    this.#counted = { at: performance.now(), made: 0, painted: 0 };
    this.renewed.next();
  }

  /** Follows the worker's clock, as the page's own timers rest while its window is hidden. */
  #tick({ made, painted }: PictureCount) {
    this.#ticks++;
    const now = performance.now();
    const { at, ...before } = this.#counted;
    if (now - at >= 1000) {
      this.stats.fps = Math.round(((made - before.made) * 1000) / (now - at));
      this.stats.drawnFps = Math.round(((painted - before.painted) * 1000) / (now - at));
      this.#counted = { at: now, made, painted };
      this.secondPassed.next(now);
    }
    if (this.running) this.#follow();
  }

  /** Updates picture and sound after the stage has changed. */
  #follow() {
    const now = performance.now();
    const { width, height } = this.options;
    const stage = this.#sources.collectSources(now);
    this.#sound?.follow(stage, now);
    const tiles = layOutStage(stage, width, height);
    this.#sources.wishFor(tiles);
    this.#feed(tiles);
    this.#stage = sceneOf(tiles, this.#logos.overlays, this.#logos.overlayImages, this.options);
    this.streamElements.setElements(this.#design.elements);
    this.#show(this.#stage, this.streamElements.sceneFor(this.options));
    const { cameras, share } = stage;
    Object.assign(this.stats, { cams: cameras.length, hasShare: share !== null, audioLevel: this.#sound?.level ?? 0 });
    const hint = share ? "detail" : "motion";
    if (this.videoTrack && this.videoTrack.contentHint !== hint) this.videoTrack.contentHint = hint;
  }

  #feed(tiles: readonly StageTile[]) {
    const seen = tiles.filter(({ src }) => src.hasPicture);
    this.#shown?.feed(new Map(seen.map(({ src }) => [sourceName(src.id), src.track])));
  }

  #show(stage: PaintedItems, design: PaintedItems) {
    const items = [...stage.items, ...design.items];
    const paintings = new Map([...stage.paintings, ...design.paintings]);
    this.#shown?.show({ items, paintings, isSampled: design.isSampled ?? false }, this.options);
  }
}
