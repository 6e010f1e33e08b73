/*
 * Keeps which logos lie over the stream and where, and paints them as a layer of the stage. The
 * logos themselves, with their pictures, belong to the look's config; this class holds ids and
 * boxes and joins the two by id, so a placed id without a logo in the config isn't painted. Moving
 * works on a draft: editing begins it, the move functions that a draft painting hands out replace
 * it, and saving makes it the stream's.
 */
import { inject, Service } from "@angular/core";
import { mostLogos, noRoomForLogo } from "../../../protocol/brand-record.ts";
import type { Box } from "../../core/boxes.ts";
import { type Painting, paintingOfImage } from "../mix/painting.ts";
import { pictureOfFile } from "../picture-file.ts";
import { LoadedPictures } from "./loaded-pictures.ts";
import { boxInScene, nextId, type StageItem, type StageLayer, studioFrame } from "./studio-frame.ts";
import { StudioLook } from "./studio-look.ts";

export interface PreparedLogo {
  id: number;
  name: string;
  /** A data URL. */
  url: string;
  /** Whether it is in the stream. */
  isAdded: boolean;
}
interface PlacedLogo {
  id: number;
  box: Box;
}

const firstPlace = { x: 10, y: 10 };
const initialLogoHeight = 50;

/** The logos of the look, and those in the stream. */
@Service()
export class Logos {
  readonly #look = inject(StudioLook);
  readonly #pictures = new LoadedPictures();
  /** The logos in the stream, lowest first. */
  logos: readonly PlacedLogo[] = [];
  selectedLogoIndex: number | null = null;
  /** The logos while they are being moved. The stream changes when that is saved. */
  #draft: readonly PlacedLogo[] | null = null;

  get preparedLogoList(): PreparedLogo[] {
    const placed = new Set(this.logos.map(({ id }) => id));
    return this.#look.config.logoList.map((logo) => ({ ...logo, isAdded: placed.has(logo.id) }));
  }
  get selectedLogo() {
    return this.selectedLogoIndex === null ? undefined : this.preparedLogoList[this.selectedLogoIndex];
  }
  get isLogoInEditMode() {
    return this.#draft !== null;
  }

  /** Adds a logo. Rejects what isn't a picture, or is too large for a brand, with words for the user. */
  async addLogoToPreparedList(file: File) {
    if (this.#look.config.logoList.length >= mostLogos) throw new Error(noRoomForLogo);
    const { src: url } = await pictureOfFile(file, studioFrame.width);
    // Read again after the wait, so that changes to the list made meanwhile aren't overwritten
    // with an old copy.
    const { logoList } = this.#look.config;
    this.#look.change({ logoList: [...logoList, { id: nextId(logoList), url, name: file.name.slice(0, 255) }] });
    // The list from before the change, so its length is the new logo's index: after two logos the
    // third is at 2.
    this.selectedLogoIndex = logoList.length;
  }

  deleteLogoFromPreparedList(id: number) {
    this.removeLogo(id);
    this.selectedLogoIndex = null;
    this.#look.change({ logoList: this.#look.config.logoList.filter((logo) => logo.id !== id) });
  }

  selectLogoFromPreparedList(index: number) {
    this.selectedLogoIndex = index;
  }

  toggleLogoToStream({ id, isAdded }: PreparedLogo) {
    return isAdded ? this.removeLogo(id) : this.addLogo(id);
  }

  async addLogo(id: number) {
    const logo = this.#look.config.logoList.find((one) => one.id === id);
    if (!logo) return;
    const { image } = await this.#pictures.load(logo.url);
    // During the load the logo may have been deleted, or added by a second click. The config must
    // still hold the very same object; an equal copy doesn't count.
    const isStillWanted = this.#look.config.logoList.includes(logo) && !this.logos.some((one) => one.id === id);
    if (!isStillWanted) return;
    // Keeps the picture's shape: one of 200 × 100 becomes 100 × 50.
    const width = (initialLogoHeight * image.naturalWidth) / image.naturalHeight;
    const placed = { id, box: { ...firstPlace, width, height: initialLogoHeight } };
    this.logos = [...this.logos, placed];
    // Without this, saving the draft would take the new logo out of the stream again.
    if (this.#draft) this.#draft = [...this.#draft, placed];
  }

  removeLogo(id: number) {
    this.logos = this.logos.filter((logo) => logo.id !== id);
    this.#draft = this.#draft?.filter((logo) => logo.id !== id) ?? null;
    if (!this.logos.length) this.#draft = null;
  }

  editLogoPosition() {
    // Both share one array at first. That is fine because moves and removals make new arrays and
    // never write into this one.
    if (this.logos.length) this.#draft = this.logos;
  }

  saveLogoPosition() {
    this.logos = this.#draft ?? this.logos;
    this.#draft = null;
  }

  /** Removes all logos, as another brand has its own. */
  clearLogoData() {
    this.restoreLogos([]);
  }

  restoreLogos(logos: readonly PlacedLogo[]) {
    this.logos = logos;
    this.#draft = null;
    this.selectedLogoIndex = null;
  }

  paintLogos(scale: number, isDraft: boolean): StageLayer {
    const { logoList } = this.#look.config;
    // Forgets the pictures of logos that have left the look, which would otherwise stay in memory.
    this.#pictures.keepOnly(new Set(logoList.map(({ url }) => url)));
    const items: StageItem[] = [];
    const paintings = new Map<string, Painting>();
    for (const placed of (isDraft && this.#draft) || this.logos) {
      const logo = logoList.find(({ id }) => id === placed.id);
      const picture = logo && this.#pictures.get(logo.url);
      // Not loaded yet, or deleted from the look. A later painting shows it once the picture is
      // there.
      if (!picture) continue;
      const box = boxInScene(placed.box, scale);
      const painting = paintingOfImage(picture.name, picture.image, box.w, box.h);
      paintings.set(painting.name, painting);
      const placing = isDraft && this.#draft && { placing: this.#placingOf(placed, logo.name) };
      items.push({ source: painting.name, box, fit: "fill", ...placing });
    }
    return { items, paintings };
  }

  #placingOf({ id, box }: PlacedLogo, name: string) {
    const move = (moved: Box) => {
      // A move that arrives after saving finds no draft and changes nothing.
      this.#draft = this.#draft?.map((logo) => (logo.id === id ? { id, box: moved } : logo)) ?? null;
    };
    return { name, box, move };
  }
}
