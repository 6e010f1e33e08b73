import type { MediaEngine } from "./media-engine.ts";
import { SmallMedia } from "./small/small-media.ts";

export async function startMedia(): Promise<MediaEngine> {
  return new SmallMedia();
}
