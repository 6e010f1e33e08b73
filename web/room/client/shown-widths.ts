import { Service } from "@angular/core";

/** More than two dots for a point nobody can tell apart. */
const mostDots = 2;

interface Shown {
  track: MediaStreamTrack;
  width: number;
  factor: number;
}

/** How wide each received picture is shown: by videos of this page, and by what goes out from it. */
@Service()
export class ShownWidths {
  readonly #shown = new Map<object, Shown>();
  readonly #observer = new ResizeObserver((entries) => {
    for (const { target, contentRect } of entries) {
      const shown = this.#shown.get(target);
      if (shown) shown.width = contentRect.width * Math.min(devicePixelRatio, mostDots);
    }
  });

  /** From now on the video shows this track. */
  follow(video: HTMLVideoElement, track: MediaStreamTrack) {
    this.show(video, track, this.#shown.get(video)?.width ?? 0);
    this.#observer.observe(video);
  }

  /** Something else than a video of this page shows the track: so many dots wide. */
  show(by: object, track: MediaStreamTrack, width: number) {
    this.#shown.set(by, { track, width, factor: this.#shown.get(by)?.factor ?? 1 });
  }

  /** Whoever looks closer sees more of it. */
  magnify(video: HTMLVideoElement, factor: number) {
    const shown = this.#shown.get(video);
    if (shown) shown.factor = factor;
  }

  end(by: object) {
    this.#shown.delete(by);
    if (by instanceof Element) this.#observer.unobserve(by);
  }

  /** In dots; 0 where nobody shows it, or not yet. */
  of(track: MediaStreamTrack) {
    let widest = 0;
    for (const { track: shown, width, factor } of this.#shown.values())
      if (shown === track) widest = Math.max(widest, width * factor);
    return widest;
  }
}
