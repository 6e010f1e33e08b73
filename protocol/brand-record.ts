import * as v from "valibot";
import { between, shortList, shortText } from "./texts.ts";

/** The largest logo or background, as a file. */
export const mostPictureBytes = 3 * 1024 * 1024;

/** The most logos of a brand. */
export const mostLogos = 50;
export const mostBanners = 100;
export const longestBanner = 2000;
const noRoom = (most: number, what: string) => `A brand has room for ${String(most)} ${what}`;
export const noRoomForLogo = noRoom(mostLogos, "logos");
export const noRoomForBanner = noRoom(mostBanners, "banners");

/** Where a form with a picture as `file` goes. The reply has the picture's address: this one, and its name. */
export const brandPicturePath = "/brand/picture/";
export const sentBrandPicture = v.object({ url: v.string() });

/** A picture's address. Stored brands have these; a studio has the pictures as data URLs. */
const picture = v.pipe(shortText(200), v.regex(/^\/brand\/picture\/[\w-]{1,60}(\.\w{1,10})?$/, "This isn't a picture"));
const colour = v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i));
const id = v.pipe(v.number(), v.safeInteger(), v.minValue(1));
const length = between(-100_000, 100_000);
const name = shortText(255);

/** A text in a rounded box. Lengths are in dots of the stage, which has 1280 by 720 of them. */
export const bannerConfig = v.object({
  text: shortText(longestBanner),
  fontSize: between(8, 400),
  fontStyle: shortText(100),
  backgroundColor: colour,
  textColor: colour,
  x: length,
  y: length,
  /** Measured when the banner is saved, like all that follows. */
  width: v.optional(length),
  height: v.optional(length),
  lineHeight: v.optional(length),
  lineSpace: v.optional(length),
  textX: v.optional(length),
  textY: v.optional(length),
});
export type BannerConfig = v.InferOutput<typeof bannerConfig>;

export const videoAspectRatio = v.picklist(["16/9", "4/3", "1/1"]);
export type VideoAspectRatio = v.InferOutput<typeof videoAspectRatio>;

/** How a studio looks. What of it is on air, and where, belongs to each event. */
export const brandConfig = v.object({
  aspectRatio: v.optional(videoAspectRatio, "16/9"),
  isChromaKeyFilter: v.optional(v.boolean(), false),
  logoList: v.optional(shortList(v.object({ id, url: picture, name }), mostLogos, noRoomForLogo), []),
  bgColor: v.optional(colour, "#000000"),
  bgFile: v.optional(v.object({ name, url: picture })),
  banners: v.optional(shortList(v.object({ id, config: bannerConfig }), mostBanners, noRoomForBanner), []),
});
export type BrandConfig = v.InferOutput<typeof brandConfig>;

export const brandName = v.pipe(shortText(100, "Use a shorter name"), v.trim(), v.nonEmpty("Give the brand a name"));
export const brandId = id;

/** A brand in a list, without its pictures. */
export const brandEntry = v.object({ id, name: v.string() });
export type BrandEntry = v.InferOutput<typeof brandEntry>;
export const brandRecord = v.object({ id, name: brandName, config: brandConfig });
export type BrandRecord = v.InferOutput<typeof brandRecord>;
