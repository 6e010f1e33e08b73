/*
 * Gives the studio typed access to the stored brands. Each method passes its arguments to the
 * inherited call, and all but the deletion unwrap the brand or brands from the answer.
 */
import { Service } from "@angular/core";
import type { BrandConfig, BrandRecord } from "../../../protocol/brand-record.ts";
import { brandCalls } from "../../../protocol/rest/brand-calls.ts";
import { Remote } from "../../core/rest/remote.ts";

/** The user's brands, kept by the platform. */
@Service()
export class BrandRemote extends Remote {
  createBrand = async (brand: { name: string; config: BrandConfig }) =>
    (await this.call(brandCalls.createBrand, { brand })).brand;
  getMyBrands = async () => (await this.call(brandCalls.getMyBrands, {})).brands;
  getBrandById = async (id: number) => (await this.call(brandCalls.getBrandById, { id })).brand;
  /**
   * Sends the whole record, not only the config.
   */
  updateBrandConfig = async (brand: BrandRecord) => (await this.call(brandCalls.updateBrandConfig, { brand })).brand;
  /**
   * The answer is handed on as it comes.
   */
  deleteBrandById = (id: number) => this.call(brandCalls.deleteBrandById, { id });
}
