import { HttpErrorResponse } from "@angular/common/http";
import { Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import * as v from "valibot";
import {
  type BrandConfig,
  brandPicturePath,
  type BrandRecord,
  sentBrandPicture,
} from "../../../protocol/brand-record.ts";
import { brandCalls } from "../../../protocol/rest/brand-calls.ts";
import { dataUrlOf } from "../../core/data-url.ts";
import { Making } from "../../core/rest/making.ts";
import { codeOf, Remote } from "../../core/rest/remote.ts";

/** Calls about the user's brands. The platform has their pictures as files, a studio as data URLs. */
@Service()
export class BrandRemote extends Remote {
  /** Addresses of pictures on the platform, by their data URLs. */
  readonly #addresses = new Map<string, string>();

  createBrand = async ({ name, config }: { name: string; config: BrandConfig }) =>
    this.#save(config, async (stored) => {
      const { brand } = await this.call(brandCalls.createBrand, { brand: { name, config: stored } });
      return brand;
    });
  /** Makes one brand, even if its look changes while it is being saved. */
  newBrand = () =>
    new Making(this.createBrand, ({ id }, look: Omit<BrandRecord, "id">) => this.updateBrandConfig({ ...look, id }));
  getMyBrands = async () => (await this.call(brandCalls.getMyBrands, {})).brands;
  async getBrandById(id: number): Promise<BrandRecord> {
    const { brand } = await this.call(brandCalls.getBrandById, { id });
    return { ...brand, config: await withPictures(brand.config, (address) => this.#load(address)) };
  }
  updateBrandConfig = (record: BrandRecord) =>
    this.#save(record.config, async (stored) => {
      const { brand } = await this.call(brandCalls.updateBrandConfig, { brand: { ...record, config: stored } });
      return brand;
    });
  deleteBrandById = (id: number) => this.call(brandCalls.deleteBrandById, { id });

  /** Saves a look. All pictures are sent again if the platform has deleted them, as no brand showed them. */
  async #save<Saved>(config: BrandConfig, save: (stored: BrandConfig) => Promise<Saved>) {
    const stored = () => withPictures(config, (url) => this.#send(url));
    try {
      return await save(await stored());
    } catch (error) {
      if (codeOf(error) !== "PICTURE_GONE") throw error;
      this.#addresses.clear();
      return save(await stored());
    }
  }

  async #send(url: string) {
    const known = this.#addresses.get(url);
    if (known) return known;
    const form = new FormData();
    form.append("file", await (await fetch(url)).blob());
    const { url: address } = v.parse(sentBrandPicture, await this.upload(brandPicturePath, form));
    this.#addresses.set(url, address);
    return address;
  }

  /** Loads a picture; null when it is gone. */
  async #load(address: string) {
    try {
      const file = await firstValueFrom(this.http.get(this.appState.RestUrl + address, { responseType: "blob" }));
      const url = await dataUrlOf(file);
      this.#addresses.set(url, address);
      return url;
    } catch (error) {
      if (error instanceof HttpErrorResponse && error.status === 404) return null;
      throw error;
    }
  }
}

/** The look with other addresses for its pictures. Those without one are left out. */
async function withPictures(
  { logoList, bgFile, ...config }: BrandConfig,
  addressOf: (url: string) => Promise<string | null>,
): Promise<BrandConfig> {
  const changed = async <Picture extends { url: string }>(picture: Picture) => {
    const url = await addressOf(picture.url);
    return url === null ? [] : [{ ...picture, url }];
  };
  const logos = await Promise.all(logoList.map(changed));
  const [background] = bgFile ? await changed(bgFile) : [];
  return { ...config, logoList: logos.flat(), ...(background && { bgFile: background }) };
}
