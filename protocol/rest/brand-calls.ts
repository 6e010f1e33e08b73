import * as v from "valibot";
import { brandConfig, brandEntry, brandId, brandName, brandRecord } from "../brand-record.ts";
import { signedIn } from "./call.ts";

/** Enough for a hundred banners with long texts. */
const size = { mostBytes: 500_000 };

/** The looks of a user's studio events. Nobody else sees or changes them. */
export const brandCalls = {
  createBrand: signedIn(
    "POST /brand/createBrand",
    { brand: v.object({ name: brandName, config: brandConfig }) },
    { brand: brandEntry },
    { ...size, once: true },
  ),
  getMyBrands: signedIn("GET /brand/getMyBrands", {}, { brands: v.array(brandEntry) }),
  getBrandById: signedIn("POST /brand/getBrandById", { id: brandId }, { brand: brandRecord }),
  updateBrandConfig: signedIn("POST /brand/updateBrandConfig", { brand: brandRecord }, { brand: brandEntry }, size),
  deleteBrandById: signedIn("POST /brand/deleteBrandById", { id: brandId }),
};
