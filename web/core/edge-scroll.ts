/** Pixels from the upper and lower edge of an area at which it begins to scroll. */
const zone = 100;
const step = 15;

/** Scrolls an area while something is held at its edge, even if the pointer rests there. */
export class EdgeScroll {
  readonly #area: HTMLElement | null;
  readonly #onScroll: () => void;
  #by = 0;
  #frame = 0;

  constructor(area: HTMLElement | null, onScroll = () => {}) {
    this.#area = area;
    this.#onScroll = onScroll;
  }

  /** Follows the pointer to this height. */
  holdAt(clientY: number) {
    const { top = 0, bottom = 0 } = this.#area?.getBoundingClientRect() ?? {};
    this.#by = clientY < top + zone ? -step : clientY > bottom - zone ? step : 0;
    if (this.#by) this.#frame ||= requestAnimationFrame(() => this.#scroll());
    else this.end();
  }

  end() {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  #scroll() {
    if (!this.#area) return;
    const before = this.#area.scrollTop;
    this.#area.scrollTop += this.#by;
    if (this.#area.scrollTop !== before) this.#onScroll();
    this.#frame = requestAnimationFrame(() => this.#scroll());
  }
}
