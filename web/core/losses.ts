import { DestroyRef, inject, Service } from "@angular/core";
import { desktopBridge } from "./bridge.ts";

/** Who is asked: who closes or reloads a browser's page; who leaves, also by the way back or the app's X; who ends the event. */
export type WayOut = "page" | "leave" | "end";

/** Something that its user would miss. */
export interface Loss {
  /** "Your live stream will end." Null while there is nothing to lose. */
  text: () => string | null;
  asks: readonly WayOut[];
}

/** What would be lost now. Every way out asks this list, and no feature. */
@Service()
export class Losses {
  readonly #all = new Set<Loss>();

  constructor() {
    if (desktopBridge()) return; // it would ask nothing, and stay open: see AppClosing
    const ask = (event: Event) => {
      if (this.textOf("page")) event.preventDefault(); // the browser asks in words of its own
    };
    addEventListener("beforeunload", ask);
    inject(DestroyRef).onDestroy(() => removeEventListener("beforeunload", ask));
  }

  /** All that is lost this way, in one text. */
  textOf(way: WayOut) {
    const lost = [...this.#all].filter(({ asks }) => asks.includes(way));
    const texts = lost.map(({ text }) => text()).filter((text) => text !== null);
    return [...new Set(texts)].join(" ") || null;
  }

  add(loss: Loss) {
    this.#all.add(loss);
    return () => this.#all.delete(loss);
  }
}

/** Stands in a constructor, and ends with what that makes. */
export function addLoss(loss: Loss) {
  inject(DestroyRef).onDestroy(inject(Losses).add(loss));
}

export const unsaved = "What you haven't saved will be lost.";

/** The short form, for what is typed or chosen and not saved yet. */
export const askBeforeReload = (isWanted: () => boolean) =>
  addLoss({ text: () => (isWanted() ? unsaved : null), asks: ["page", "leave"] });
