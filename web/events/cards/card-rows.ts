/**
 * Gives cards a fixed height and one to three columns: a window 1000 wide gets two.
 */
export const cardHeight = 150;
export const cardColumns = (windowWidth: number) => (windowWidth >= 1280 ? 3 : windowWidth >= 820 ? 2 : 1);
