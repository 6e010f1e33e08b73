/*
 * Lets the user pick a GIF, first from category tiles and then from the results of a search or a
 * chosen category. Both routes hand a promise from GifSearch to #show, which remembers the latest
 * in #asked and drops the answer of an older one. Whether results is null decides which tiles are
 * drawn, and a click on a GIF emits its full address.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { SearchField } from "../core/look/search-field.ts";
import { type Gif, type GifCategory, GifSearch } from "./gif-search.ts";

@Component({
  selector: "gif-panel",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [SearchField],
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-2);
    }
    .tiles {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--vimo-space-2);
      height: 220px;
      overflow: auto;
    }
    button.tile {
      position: relative;
      height: 90px;
      padding: 0;
      border: 0;
      border-radius: var(--mat-sys-corner-small);
      overflow: hidden;
      background: var(--mat-sys-surface-container);
      cursor: pointer;
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
    .name {
      position: absolute;
      inset: auto 0 0;
      padding: 4px;
      font: var(--mat-sys-label-small);
      color: var(--vimo-on-tile-chip);
      background: var(--vimo-tile-chip);
    }
  `,
  template: `
    <search-field label="Search GIFs" [(text)]="term" (textChange)="$event || clear()" (keyup.enter)="search()" />
    @if (problem) {
      <p class="muted" role="alert">{{ problem }}</p>
    }
    <div class="tiles">
      @if (results) {
        @for (gif of results; track gif.full) {
          <button
            class="tile"
            [attr.aria-label]="'Send ' + (gif.description || 'this GIF')"
            (click)="picked.emit(gif.full)"
          >
            <img [src]="gif.small" alt="" />
          </button>
        } @empty {
          <p class="muted">No GIFs for “{{ term }}”</p>
        }
      } @else {
        @for (category of gifs.tenor_categories; track category.path) {
          <button class="tile" (click)="choose(category)">
            <img [src]="category.image" alt="" /><span class="name">{{ category.searchterm }}</span>
          </button>
        }
      }
    </div>
  `,
})
export class GifPanel {
  readonly gifs = inject(GifSearch);
  @Output() readonly picked = new EventEmitter<string>();
  term = "";
  /**
   * Null brings up the categories, while an empty array means a search that found nothing.
   */
  results: Gif[] | null = null;
  problem = "";
  /** The last search; null once its answer isn't wanted any more. */
  #asked: Promise<Gif[]> | null = null;

  async search() {
    if (this.term.trim()) await this.#show(this.gifs.search(this.term.trim()));
  }

  async choose(category: GifCategory) {
    this.term = category.searchterm;
    await this.#show(this.gifs.loadSpecificCategoryGifs(category));
  }

  /**
   * The template also calls this when the field becomes empty. Without the reset of #asked, an
   * answer still on its way would cover the categories again.
   */
  clear() {
    this.#asked = null;
    this.term = "";
    this.results = null;
  }

  async #show(gifs: Promise<Gif[]>) {
    this.#asked = gifs;
    this.problem = "";
    const results = await gifs.catch(() => null);
    // If "cat" is asked and then "dog" before the first answer arrives, #asked holds the second
    // promise, so the late cats are dropped here, and so is their failure.
    if (this.#asked !== gifs) return;
    // Null stands for a failed request and leaves the earlier results in place. An empty array is
    // truthy, so it counts as an answer.
    if (results) this.results = results;
    else this.problem = "The GIF search doesn't answer. Try again";
  }
}
