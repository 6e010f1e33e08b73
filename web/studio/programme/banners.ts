import { inject, Service } from "@angular/core";
import type { BannerConfig } from "../../../protocol/brand-record.ts";
import type { Box } from "../../core/boxes.ts";
import type { Painting } from "../mix/painting.ts";
import { bannerOnStage, measuredBanner } from "./banner-painting.ts";
import { boxInScene, nextId, type StageItem, type StageLayer } from "./studio-frame.ts";
import { StudioLook } from "./studio-look.ts";

export interface PreparedBanner {
  id: number;
  config: BannerConfig;
  /** Whether it is in the stream. */
  isAdded: boolean;
}

export const ownFont = "Figtree Variable";

/** Fonts for banners, if the broadcaster's computer has them. */
export const fontsList = [
  ...["Arial", "Calibri", "Cambria", "Candara", "Century Gothic", "Comic Sans MS", "Consolas", "Constantia"],
  ...["Copperplate", "Corbel", "Courier New", "Cursive", "Fantasy", ownFont, "Franklin Gothic", "Gabriola"],
  ...["Georgia", "Impact", "Ink Free", "Lucida Console", "Lucida Sans Unicode", "Microsoft Sans Serif", "MS Serif"],
  ...["Palatino Linotype", "Roman", "Small Fonts", "Symbol", "System", "Tahoma", "Terminal", "Times New Roman"],
  "Verdana",
];

const newBanner = (): BannerConfig => ({
  text: "",
  fontSize: 40,
  fontStyle: ownFont,
  backgroundColor: "#5b4bdb",
  textColor: "#ffffff",
  x: 5,
  y: 5,
});

/** Texts in rounded boxes: those of the look, those in the stream, and the one that is being written. */
@Service()
export class Banners {
  readonly #look = inject(StudioLook);
  /** The ids of the banners in the stream, lowest first. */
  banners: readonly number[] = [];
  selectedEditBannerId: number | null = null;
  /** The banner that is being written. On air it changes when it is saved. */
  tempBannerConfig: BannerConfig | null = null;

  get bannersList(): PreparedBanner[] {
    return this.#look.config.banners.map((banner) => ({ ...banner, isAdded: this.banners.includes(banner.id) }));
  }

  /** Whether the list is open. Only beside its buttons does the stage show what is being written. */
  isBannerListOpen = false;

  /** Whether the open banner has changes that aren't saved yet. */
  get isWriting() {
    const { tempBannerConfig: written, selectedEditBannerId: id } = this;
    return written !== null && id !== null && written !== this.#configOf(id) && written.text.trim() !== "";
  }

  createNewBanner() {
    this.#endEdit();
    const { banners } = this.#look.config;
    const id = nextId(banners);
    this.#look.change({ banners: [...banners, { id, config: newBanner() }] });
    this.editBanner(id);
  }

  deleteBanner(id: number) {
    if (id === this.selectedEditBannerId) this.selectedEditBannerId = this.tempBannerConfig = null;
    this.removeBannerFromStream(id);
    this.#look.change({ banners: this.#look.config.banners.filter((banner) => banner.id !== id) });
  }

  editBanner(id: number) {
    if (id !== this.selectedEditBannerId) this.#endEdit();
    this.tempBannerConfig = this.#configOf(id) ?? null;
    this.selectedEditBannerId = this.tempBannerConfig && id;
  }

  updatePreviewBanner(change: Partial<BannerConfig>) {
    this.tempBannerConfig = this.tempBannerConfig && { ...this.tempBannerConfig, ...change };
  }

  /** Drops changes. A banner that was never saved is deleted. */
  discardEditBanner(id: number) {
    this.selectedEditBannerId = this.tempBannerConfig = null;
    if (!this.#configOf(id)?.text) this.deleteBanner(id);
  }

  /** Saves a banner. An empty one stays open. */
  saveEditBanner(id: number) {
    const written = this.tempBannerConfig;
    if (id !== this.selectedEditBannerId || !written?.text.trim()) return;
    const config = measuredBanner(written);
    this.selectedEditBannerId = this.tempBannerConfig = null;
    const { banners } = this.#look.config;
    this.#look.change({ banners: banners.map((banner) => (banner.id === id ? { id, config } : banner)) });
  }

  toggleBannerToStream({ id, isAdded }: PreparedBanner) {
    if (isAdded) this.removeBannerFromStream(id);
    else this.addBannerToStream(id);
  }
  addBannerToStream(id: number) {
    if (!this.banners.includes(id)) this.banners = [...this.banners, id];
  }
  removeBannerFromStream(id: number) {
    this.banners = this.banners.filter((one) => one !== id);
  }

  /** Removes all banners, as another brand has its own. */
  clearBannerData() {
    this.restoreBanners([]);
  }

  /** Brings back the banners in the stream, and what was being written. */
  restoreBanners(banners: readonly number[], edited: number | null = null, written: BannerConfig | null = null) {
    this.banners = banners;
    this.selectedEditBannerId = edited;
    this.tempBannerConfig = written;
  }

  paintBanners(scale: number, isDraft: boolean): StageLayer {
    const items: StageItem[] = [];
    const paintings = new Map<string, Painting>();
    const edited = isDraft && this.isBannerListOpen ? this.selectedEditBannerId : null;
    const shown = this.banners.filter((id) => id !== edited);
    for (const id of edited === null ? shown : [...shown, edited]) {
      const config = id === edited ? this.tempBannerConfig : this.#configOf(id);
      if (!config?.text) continue;
      const { box, painting } = bannerOnStage(config, scale);
      paintings.set(painting.name, painting);
      const move = ({ x, y }: Box) => this.updatePreviewBanner({ x, y });
      const placing = id === edited && { placing: { name: config.text, box, move, isFixed: true } };
      items.push({ source: painting.name, box: boxInScene(box, scale), fit: "fill", ...placing });
    }
    return { items, paintings };
  }

  #endEdit() {
    if (this.selectedEditBannerId !== null) this.discardEditBanner(this.selectedEditBannerId);
  }

  #configOf(id: number) {
    return this.#look.config.banners.find((banner) => banner.id === id)?.config;
  }
}
