/** The space that a room has to divide, in pixels. */
export interface Room {
  width: number;
  height: number;
  /** The width that a side panel has taken from it. */
  taken: number;
}

/** Where the people are, and how much space is left for the content. */
export interface Shares {
  /** Whether they are in a column beside the content, and not in a row below it. */
  isBeside: boolean;
  width: number;
  height: number;
}

const gap = 8;
/** Comfortable sizes. The column is as wide as a side panel, which can then take its place. */
const comfortable = { column: 364, part: 0.3, row: 160 };
/** The smallest sizes. In lower tiles, names wouldn't fit. */
const least = { column: 176, row: 96 };

/**
 * Divides a room between content and people. These are beside or below it, whichever leaves it larger. A side panel
 * takes its width from them first: the content keeps its own as long as a low row of people fits below it. `shape` is
 * the content's width divided by its height, `below` the height that is taken below it anyway, and `chosen` its part of
 * the width by the user's wish.
 */
export function sharePlace({ width, height, taken }: Room, shape: number, below = 0, chosen?: number): Shares {
  const whole = width + taken;
  const widest = (across: number, down: number) => Math.max(0, Math.min(across, down * shape));
  const column = chosen === undefined ? Math.min(comfortable.column, whole * comfortable.part) : whole * (1 - chosen);
  const wished = {
    beside: widest(whole - column, height - below),
    inRow: chosen === undefined ? widest(whole, height - comfortable.row - gap) : 0,
  };
  const largest = Math.max(wished.beside, wished.inRow);
  const now = {
    beside: Math.min(largest, widest(width - least.column - gap, height - below)),
    inRow: Math.min(largest, widest(width, height - least.row - gap)),
  };
  const isBeside = now.beside > now.inRow || (now.beside === now.inRow && wished.beside >= wished.inRow);
  const content = isBeside ? now.beside : now.inRow;
  return { isBeside, width: Math.round(content), height: Math.round(content / shape) };
}

/** Divides a room between several pictures of one shape, with as many in a row as leave each of them largest. */
export function shareSeveral(room: Room, shape: number, count: number, below = 0, chosen?: number) {
  const ways = Array.from({ length: count }, (_, index) => {
    const columns = index + 1;
    const shares = sharePlace(room, (shape * columns) / Math.ceil(count / columns), below, chosen);
    return { ...shares, columns };
  });
  return ways.reduce((best, way) => (way.width / way.columns > best.width / best.columns ? way : best));
}

/** Divides a room between a stage, which fills any shape, and the people beside it. */
export function shareStage({ width, height, taken }: Room, chosen = 1 - comfortable.part): Shares {
  const beside = Math.round((width + taken) * chosen);
  if (width - beside - gap >= least.column) return { isBeside: true, width: beside, height };
  const row = Math.max(comfortable.row, height > width ? height * 0.4 : 0);
  return { isBeside: false, width, height: Math.round(height - row - gap) };
}
