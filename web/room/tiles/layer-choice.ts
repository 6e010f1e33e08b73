/** What the choice of a participant's video layer depends on. */
export interface Sight {
  /** How many videos the screen shows. */
  totalVideoCount: number | undefined;
  /** The tile's width in pixels. */
  width: number;
  /** My group alone is shown, the participant is in it, and it is small enough to be seen well. */
  isInShownGroup: boolean;
}

/** The layer from 1 to 3, the largest, that suits a tile; none when its width is not known. */
export function chooseLayer({ totalVideoCount, width, isInShownGroup }: Sight): 1 | 2 | 3 | null {
  if (totalVideoCount !== undefined && totalVideoCount <= 4) return 3;
  if (totalVideoCount !== undefined && totalVideoCount >= 28) return isInShownGroup ? 2 : 1;
  if (!width) return null;
  if (width < 160) return 1;
  return width < 480 ? 2 : 3;
}
