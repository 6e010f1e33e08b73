import { inject, Service } from "@angular/core";
import { PictureWishes } from "../client/picture-wishes.ts";

interface Watched {
  peerId: string;
  /** The size of their camera, from 1 to 3; 0 until it is known, and undefined where only their screen is shown. */
  layer: number | undefined;
  /** Ends the wish for a picture, which the tile has while it is in sight. */
  end?: (() => void) | undefined;
}

/** Wishes for people's pictures while their tiles are in sight. */
@Service()
export class TileSight {
  readonly #wishes = inject(PictureWishes);
  readonly #tiles = new Map<Element, Watched>();
  readonly #observer = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) {
      const tile = this.#tiles.get(target);
      if (tile) this.#wish(tile, isIntersecting);
    }
  });

  watch(element: Element, peerId: string, shows: "everything" | "screen" = "everything") {
    const layer = shows === "screen" ? undefined : 0;
    this.#tiles.set(element, { peerId, layer, end: this.#wishes.wish(peerId, { camera: layer, screen: true }) }); // until it is out of sight
    this.#observer.observe(element);
    return () => {
      this.#observer.unobserve(element);
      this.#tiles.get(element)?.end?.();
      this.#tiles.delete(element);
    };
  }

  /** Sets the size that fits the tile now, from 1 to 3. */
  setLayer(element: Element, layer: number) {
    const tile = this.#tiles.get(element);
    if (!tile) return;
    tile.layer = layer;
    if (tile.end) this.#wish(tile, true);
  }

  #wish(tile: Watched, isInSight: boolean) {
    const endFormer = tile.end;
    tile.end = isInSight ? this.#wishes.wish(tile.peerId, { camera: tile.layer, screen: true }) : undefined;
    endFormer?.();
  }
}
