import { inject, Service } from "@angular/core";
import { Meta, Title } from "@angular/platform-browser";

/** Titles and descriptions for search engines and previews of a link. */
@Service()
export class SeoService {
  readonly #title = inject(Title);
  readonly #meta = inject(Meta);

  setMetaTags(title: string, description: string, keywords?: string) {
    this.#title.setTitle(title);
    this.#meta.updateTag({ property: "og:title", content: title });
    this.#meta.updateTag({ name: "description", content: description });
    if (keywords) this.#meta.updateTag({ name: "keywords", content: keywords });
  }

  /** For pages that only people with their link should find. */
  hideFromSearch() {
    this.#meta.updateTag({ name: "robots", content: "noindex" });
  }
}
