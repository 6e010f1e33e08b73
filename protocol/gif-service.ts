import * as v from "valibot";
import { anyone } from "./rest/call.ts";

/** An outside service that chats search for GIFs. */
export const gifService = v.object({
  address: v.string(),
  key: v.string(),
  /** The origin that its pictures come from. */
  pictures: v.string(),
});
export interface GifService extends v.InferOutput<typeof gifService> {}

export const gifCalls = { getGifService: anyone("GET /user/gifService", {}, { gifService: v.nullable(gifService) }) };

/** From the settings `VIMO_GIF_SERVICE`, `VIMO_GIF_KEY` and `VIMO_GIF_PICTURES`; null without the first two. */
export function gifServiceOf(settings: Readonly<Record<string, string | undefined>>): GifService | null {
  const { VIMO_GIF_SERVICE: address, VIMO_GIF_KEY: key, VIMO_GIF_PICTURES: pictures } = settings;
  if (!address || !key) return null;
  return { address: address.replace(/\/$/, ""), key, pictures: new URL(pictures ?? address).origin };
}
