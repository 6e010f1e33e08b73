/** What the choice of a participant's video layer depends on. */
export interface Sight {
  /** How many videos the screen shows. */
  totalVideoCount: number | undefined;
  /** The tile's width in pixels. */
  width: number;
  /** In how many sizes the camera is sent, where that is known. */
  sizes?: number | undefined;
  /** My group alone is shown, the participant is in it, and it is small enough to be seen well. */
  isInShownGroup: boolean;
  /** A webinar: many watch few, and what a tile doesn't show isn't sent to it. */
  isForCrowd?: boolean;
}

/** The layer from 1 to 3, the largest, that suits a tile; none when its width is not known. */
export function chooseLayer({ totalVideoCount, width, sizes, isInShownGroup, isForCrowd }: Sight): 1 | 2 | 3 | null {
  const largerFrom = sizes === 2 ? 320 : 160; // of two the larger one is the best there is
  if (isForCrowd) return !width ? null : width < largerFrom ? 1 : width < 720 ? 2 : 3;
  if (totalVideoCount !== undefined && totalVideoCount <= 4) return 3;
  if (totalVideoCount !== undefined && totalVideoCount >= 28) return isInShownGroup ? 2 : 1;
  if (!width) return null;
  if (width < largerFrom) return 1;
  return width < 480 ? 2 : 3;
}
