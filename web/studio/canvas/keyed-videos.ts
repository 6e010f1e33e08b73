import { inject, Service } from "@angular/core";
import { PicturePipeline } from "../../room/media/picture-pipeline.ts";
import { StudioLook } from "./studio-look.ts";

interface Keyed {
  from: MediaStreamTrack;
  pictures: PicturePipeline<null>;
  isReady: boolean;
}

/** Pictures whose green background is taken away, each in a worker of its own. */
@Service()
export class KeyedVideos {
  readonly #look = inject(StudioLook);
  readonly #keyed = new Map<string, Keyed>();
  readonly canKeyColours = PicturePipeline.isSupported;

  get isApplyChromaKeyFilter() {
    return this.#look.config.isChromaKeyFilter;
  }

  /** Changes whether those lose their background who come onto the stage from now on. */
  toggleChromakeyFilter() {
    this.#look.change({ isChromaKeyFilter: !this.isApplyChromaKeyFilter });
  }

  /** Null until there is a picture without background. */
  keyedTrack(name: string, track: MediaStreamTrack | null) {
    const known = this.#keyed.get(name);
    if (!track || known?.from === track) return known?.isReady ? known.pictures.track : null;
    known?.pictures.stop();
    const worker = new Worker(new URL("./chroma-key.worker", import.meta.url), { type: "module" });
    const keyed = { from: track, pictures: new PicturePipeline<null>(worker), isReady: false };
    this.#keyed.set(name, keyed);
    keyed.pictures.start([track], null).then(
      () => (keyed.isReady = true),
      (error: unknown) => console.warn("[studio] no key", error),
    );
    return null;
  }

  /** Ends the work for all but these: the others have left the stage. */
  keepKeyed(names: ReadonlySet<string>) {
    for (const [name, { pictures }] of this.#keyed) {
      if (names.has(name)) continue;
      pictures.stop();
      this.#keyed.delete(name);
    }
  }
}
