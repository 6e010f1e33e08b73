import { inject, Service } from "@angular/core";
import type { BrandConfig, BrandEntry, BrandRecord } from "../../../protocol/brand-record.ts";
import { codeOf, isPassing, reasonOf, unreachable } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { Banners } from "./banners.ts";
import { BrandRemote } from "./brand-remote.ts";
import { Logos } from "./logos.ts";
import { newBrandConfig, StudioLook } from "./studio-look.ts";

const saveDelay = 1000;
const retryDelay = 5000;

const isSame = (one: BrandConfig, other: BrandConfig) => JSON.stringify(one) === JSON.stringify(other);

/** Saved looks. The active one takes over each change. Choosing another takes nobody off the stage. */
@Service()
export class Brands {
  readonly #remote = inject(BrandRemote);
  readonly #look = inject(StudioLook);
  readonly #logos = inject(Logos);
  readonly #banners = inject(Banners);
  readonly #toast = inject(ToastService);
  /** Null until the platform has answered. */
  myBrands: readonly BrandEntry[] | null = null;
  /** Why they couldn't be loaded, or empty. */
  brandsFailure = "";
  activeBrand: BrandEntry | null = null;
  /** Brands that are being saved, by their new names. */
  readonly #begun = new Map<string, ReturnType<BrandRemote["newBrand"]>>();
  #updateBrandTimeout: ReturnType<typeof setTimeout> | undefined;
  /** The last save, as changes are saved one after the other. */
  #saving = Promise.resolve();
  /** The look as the platform has it in the active brand. */
  #savedLook: BrandConfig | null = null;
  /** What the user was told when the last save failed; null if it worked. */
  #failure: string | null = null;

  constructor() {
    this.#look.changed.subscribe(() => this.updateBrandConfigForDb());
  }

  /** Whether any of the look isn't saved, such as a banner that is being written. */
  get hasUnsavedLook() {
    const isKept = this.activeBrand ? this.#failure === null : isSame(this.#look.config, newBrandConfig());
    return !isKept || this.#banners.isWriting;
  }

  /** Whether the active brand has each change of the look. */
  get isBrandSaved() {
    return this.#savedLook === this.#look.config;
  }

  /** Whether logos or banners of this look are in the stream. Another look would remove them. */
  get isLookOnAir() {
    return this.#logos.logos.length > 0 || this.#banners.banners.length > 0;
  }

  /** Whether another look would replace something for good. */
  async isLookMissed() {
    await this.#saveNow();
    return this.hasUnsavedLook;
  }

  async getAllBrands() {
    this.brandsFailure = "";
    try {
      this.myBrands = await this.#remote.getMyBrands();
    } catch (error) {
      this.brandsFailure = reasonOf(error, unreachable);
    }
  }

  /** Saves the look under a new name. Rejects with words for the user. */
  async saveBrand(name: string) {
    const { activeBrand } = this;
    const config = this.buildBrandConfig();
    const making = this.#begun.get(name) ?? this.#remote.newBrand();
    this.#begun.set(name, making);
    const brand = await making.store({ name, config });
    this.#begun.delete(name);
    if (activeBrand === this.activeBrand) {
      this.setActiveBrand({ ...brand, config }, false);
      if (config !== this.#look.config) this.updateBrandConfigForDb(); // it has changed meanwhile
    }
    if (this.myBrands) this.myBrands = [...this.myBrands, { id: brand.id, name: brand.name }];
  }

  async applyBrand(id: number) {
    await this.#saveNow(); // first, as it may be the same one
    this.setActiveBrand(await this.#remote.getBrandById(id));
  }

  async deleteBrandById(id: number) {
    await this.#saveNow();
    await this.#remote.deleteBrandById(id);
    if (id === this.activeBrand?.id) {
      this.activeBrand = null;
      this.setBrandConfig(newBrandConfig());
    }
    if (this.#failure !== null) this.updateBrandConfigForDb(); // tries again, as there may be room now
    if (this.myBrands) this.myBrands = this.myBrands.filter((brand) => brand.id !== id);
  }

  /** Makes a brand the active one. Without one, the stage has the look of a new studio, which isn't saved. */
  setActiveBrand(brand: BrandRecord | null, apply = true) {
    if (brand && brand.id === this.activeBrand?.id) return;
    void this.#saveNow();
    this.#failure = null;
    this.activeBrand = brand && { id: brand.id, name: brand.name };
    this.#savedLook = brand?.config ?? null;
    if (apply) this.setBrandConfig(brand?.config ?? newBrandConfig());
  }

  setBrandConfig(config: BrandConfig) {
    this.#look.config = config;
    this.#logos.clearLogoData();
    this.#banners.clearBannerData();
  }

  /** Goes on with a brand after a reload. It is saved again only if changes were missing, as others may have it open. */
  restoreBrand(config: BrandConfig, brand: BrandEntry | null, isSaved: boolean) {
    this.setBrandConfig(config);
    this.activeBrand = brand;
    this.#savedLook = isSaved ? config : null;
    if (!isSaved) this.updateBrandConfigForDb();
  }

  buildBrandConfig() {
    return this.#look.config;
  }

  updateBrandConfigForDb(delay = saveDelay) {
    if (!this.activeBrand) return;
    clearTimeout(this.#updateBrandTimeout);
    this.#updateBrandTimeout = setTimeout(() => void this.#saveNow(), delay);
  }

  /** Forgets the brand when the studio ends. */
  leaveBrand() {
    this.setActiveBrand(null);
  }

  /** Saves at once what is waiting for it. */
  #saveNow() {
    const brand = this.activeBrand;
    if (this.#updateBrandTimeout === undefined || !brand) return this.#saving;
    clearTimeout(this.#updateBrandTimeout);
    this.#updateBrandTimeout = undefined;
    const config = this.buildBrandConfig();
    this.#saving = this.#saving.then(() => this.#save({ ...brand, config }));
    return this.#saving;
  }

  async #save(brand: BrandRecord) {
    try {
      await this.#remote.updateBrandConfig(brand);
      if (brand.id === this.activeBrand?.id) this.#savedLook = brand.config;
      this.#failure = null;
    } catch (error) {
      console.warn("[studio] brand not saved", error);
      if (codeOf(error) === "BRAND_GONE" && brand.id === this.activeBrand?.id) this.activeBrand = null; // in another window
      const notYet = "Your brand isn't saved yet";
      const failure = isPassing(error) ? notYet : reasonOf(error, notYet);
      if (failure !== this.#failure) this.#toast.toast(failure, ToastKind.Danger, 8000);
      this.#failure = failure;
      const isLatest = brand.id === this.activeBrand?.id && this.#updateBrandTimeout === undefined;
      if (isLatest && isPassing(error)) this.updateBrandConfigForDb(retryDelay);
    }
  }
}
