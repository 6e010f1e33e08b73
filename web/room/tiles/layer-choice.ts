import { crowd } from "../client/video-layers.ts";

/** What decides about a video's size. */
export interface Sight {
  /** The number of videos on the screen. */
  totalVideoCount: number | undefined;
  /** The tile's width in pixels. */
  width: number;
  /** In how many sizes the camera is sent, if that is known. */
  sizes?: number | undefined;
  /** Whether only my group is shown, with this person, and few enough people to be seen well. */
  isInShownGroup: boolean;
  /** Whether this is somebody on a stage, whom all watch, also among many videos. */
  isOnStage?: boolean;
  /** Whether this is a webinar, in which many watch few people, so that each tile gets only the size that it shows. */
  isForCrowd?: boolean;
}

/** The size for a tile, from 1 to 3 (the largest); null while its width isn't known. */
export function chooseLayer(sight: Sight): 1 | 2 | 3 | null {
  const { totalVideoCount, width, sizes, isInShownGroup, isOnStage, isForCrowd } = sight;
  const areMany = totalVideoCount !== undefined && totalVideoCount >= crowd;
  const largerFrom = sizes === 2 ? 320 : 160; // the larger of two sizes is the best
  if (isForCrowd || (areMany && isOnStage)) return !width ? null : width < largerFrom ? 1 : width < 720 ? 2 : 3;
  if (totalVideoCount !== undefined && totalVideoCount <= 4) return 3;
  if (areMany) return isInShownGroup ? 2 : 1;
  if (!width) return null;
  if (width < largerFrom) return 1;
  return width < 480 ? 2 : 3;
}
