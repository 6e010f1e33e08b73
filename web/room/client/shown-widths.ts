import { Service } from "@angular/core";

/** The most dots of a screen that count for one of the page's pixels, as nobody can see more. */
const mostDots = 2;

interface Shown {
  track: MediaStreamTrack;
  /** In the page's pixels for videos, as the window may move to a screen with more dots; otherwise in dots. */
  width: number;
  factor: number;
}

/** How wide each received picture is shown, in videos of this page and in what leaves it. */
@Service()
export class ShownWidths {
  readonly #shown = new Map<object, Shown>();
  readonly #observer = new ResizeObserver((entries) => {
    for (const { target, contentRect } of entries) {
      const shown = this.#shown.get(target);
      if (shown) shown.width = contentRect.width;
    }
  });

  /** Notes that a video shows this track from now on. */
  follow(video: HTMLVideoElement, track: MediaStreamTrack) {
    this.show(video, track, this.#shown.get(video)?.width ?? 0);
    this.#observer.observe(video);
  }

  /** Notes that something else than a video shows the track, with this width in dots. */
  show(by: object, track: MediaStreamTrack, width: number) {
    this.#shown.set(by, { track, width, factor: this.#shown.get(by)?.factor ?? 1 });
  }

  /** Notes that the user looks closer, and so sees more. */
  magnify(video: HTMLVideoElement, factor: number) {
    const shown = this.#shown.get(video);
    if (shown) shown.factor = factor;
  }

  end(by: object) {
    this.#shown.delete(by);
    if (by instanceof Element) this.#observer.unobserve(by);
  }

  /** The width of a track in dots; 0 if it isn't shown, or not yet. */
  of(track: MediaStreamTrack) {
    const dots = Math.min(devicePixelRatio, mostDots);
    let widest = 0;
    for (const [by, { track: shown, width, factor }] of this.#shown)
      if (shown === track) widest = Math.max(widest, width * factor * (by instanceof Element ? dots : 1));
    return widest;
  }
}
