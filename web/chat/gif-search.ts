/*
 * Asks an outside service for GIF categories and GIFs, and checks the shape of its answers before
 * they are used. loadGIFCategories has to run first, as it takes the service's address and key
 * from the page settings into #service, where later requests read them. Searches and categories
 * share #gifs, which goes through #ask; an HTTP error or an unexpected shape rejects the promise,
 * and the caller handles it.
 */
import { inject, Service } from "@angular/core";
import * as v from "valibot";
import type { GifService } from "../../protocol/page-settings.ts";
import { PageSettingsRemote } from "../core/rest/page-settings-remote.ts";

const rendition = v.object({ url: v.string() });
/**
 * A description that isn't a string is replaced and its GIF stays, but one result with an empty
 * media list fails the whole answer.
 */
const found = v.object({
  results: v.array(
    v.object({
      content_description: v.fallback(v.string(), ""),
      media: v.pipe(v.array(v.object({ tinygif: rendition, gif: rendition })), v.minLength(1)),
    }),
  ),
});
const categories = v.object({
  tags: v.array(v.object({ searchterm: v.string(), path: v.string(), image: v.string() })),
});

export type GifCategory = v.InferOutput<typeof categories>["tags"][number];
export interface Gif {
  description: string;
  small: string;
  full: string;
}

/** The outside service that chats search for GIFs. Without one its button is not shown. */
@Service()
export class GifSearch {
  readonly #pageSettings = inject(PageSettingsRemote);
  #service: GifService | null = null;
  tenor_categories: GifCategory[] = [];

  get isAvailable() {
    return this.#service !== null;
  }

  async loadGIFCategories() {
    // Categories from an earlier call are kept. After a failure the list is still empty, so the
    // next call asks again.
    if (this.tenor_categories.length) return;
    this.#service = (await this.#pageSettings.getPageSettings()).gifService;
    if (!this.#service) return;
    const { tags } = v.parse(categories, await this.#ask(`${this.#service.address}/v1/categories`));
    this.tenor_categories = tags.sort((a, b) => a.searchterm.localeCompare(b.searchterm));
  }

  search(term: string) {
    return this.#gifs(`${this.#service?.address ?? ""}/v1/search`, { q: term });
  }

  loadSpecificCategoryGifs({ path }: GifCategory) {
    return this.#gifs(path);
  }

  async #gifs(address: string, query: Record<string, string> = {}): Promise<Gif[]> {
    const { results } = v.parse(found, await this.#ask(address, { ...query, limit: "10" }));
    return results.flatMap(({ content_description, media: [first] }) =>
      first ? { description: content_description, small: first.tinygif.url, full: first.gif.url } : [],
    );
  }

  async #ask(address: string, query: Record<string, string> = {}): Promise<unknown> {
    const url = new URL(address);
    // A category's path may bring its own parameters: set replaces those of the same name and
    // keeps the rest, so ?q=cat&limit=5 goes out with q=cat and limit=10.
    for (const [name, value] of Object.entries({ key: this.#service?.key ?? "", ...query }))
      url.searchParams.set(name, value);
    const answer = await fetch(url);
    if (!answer.ok) throw new Error(`The GIF service answered ${String(answer.status)}`);
    return answer.json();
  }
}
