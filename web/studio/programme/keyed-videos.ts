import { inject, NgZone, Service } from "@angular/core";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { PicturePipeline } from "../../room/media/picture-pipeline.ts";
import { StudioLook } from "./studio-look.ts";

interface Keyed {
  from: MediaStreamTrack;
  pictures: PicturePipeline<null>;
  /** Null until there is a picture without background. The camera's own track if that has failed. */
  shown: MediaStreamTrack | null;
}

/** Removes the green background of people's pictures, each in a worker of its own. */
@Service()
export class KeyedVideos {
  readonly #zone = inject(NgZone);
  readonly #toast = inject(ToastService);
  readonly #look = inject(StudioLook);
  readonly #keyed = new Map<string, Keyed>();
  readonly canKeyColours = PicturePipeline.keepsTransparency;

  get isApplyChromaKeyFilter() {
    return this.#look.config.isChromaKeyFilter;
  }

  /** Changes whether people lose their background who come onto the stage from now on. */
  toggleChromakeyFilter() {
    this.#look.change({ isChromaKeyFilter: !this.isApplyChromaKeyFilter });
  }

  /** A track without its background; null until there is a picture. */
  keyedTrack(name: string, track: MediaStreamTrack | null) {
    if (!this.canKeyColours) return track; // brands from another browser may ask for it
    const known = this.#keyed.get(name);
    if (!track || known?.from === track) return known?.shown ?? null;
    known?.pictures.stop();
    const worker = new Worker(new URL("./chroma-key.worker", import.meta.url), { type: "module" });
    const pictures = new PicturePipeline<null>(worker);
    const keyed: Keyed = { from: track, pictures, shown: null };
    this.#keyed.set(name, keyed);
    const fail = (error: unknown) => {
      if (keyed === this.#keyed.get(name)) this.#showWhole(keyed, error);
    };
    pictures.start([track], null).then(() => (keyed.shown = pictures.track), fail);
    void pictures.failure.then(fail);
    return null;
  }

  /** Ends the work for everybody else, who has left the stage. */
  keepKeyed(names: ReadonlySet<string>) {
    for (const [name, { pictures }] of this.#keyed) {
      if (names.has(name)) continue;
      pictures.stop();
      this.#keyed.delete(name);
    }
  }

  #showWhole(keyed: Keyed, error: unknown) {
    if (keyed.shown === keyed.from) return;
    console.error("[studio] no key:", error);
    keyed.shown = keyed.from;
    keyed.pictures.stop();
    const text = "Green backgrounds can't be removed any more. Your stream continues with them.";
    this.#zone.run(() => this.#toast.toast(text, ToastKind.Warning, 8000));
  }
}
