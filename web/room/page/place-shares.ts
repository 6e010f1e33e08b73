/** What a room has to share out, in pixels. */
export interface Room {
  width: number;
  height: number;
  /** What a side panel has taken of its width. */
  taken: number;
}

/** Where the people stand, and how large that leaves the content. */
export interface Shares {
  /** The people stand in a column beside the content, else in a row below. */
  isBeside: boolean;
  width: number;
  height: number;
}

const gap = 8;
/** People who have a side panel's width make way for one without a change to the content. */
const comfortable = { column: 364, part: 0.3, row: 160 };
/** In lower tiles nobody has a name. */
const least = { column: 176, row: 96 };

/**
 * People stand beside the content or in a row, whichever leaves it larger. A side panel takes its width from them first:
 * the content keeps its own as long as a narrow row of people fits below it.
 * `shape` is the content's width by height, `below` what stands below it in any case, `chosen` its part of the width by
 * the user's wish.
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

/** Several pictures of one shape, as many in a row as leave each of them largest. */
export function shareSeveral(room: Room, shape: number, count: number, below = 0, chosen?: number) {
  const ways = Array.from({ length: count }, (_, index) => {
    const columns = index + 1;
    const shares = sharePlace(room, (shape * columns) / Math.ceil(count / columns), below, chosen);
    return { ...shares, columns };
  });
  return ways.reduce((best, way) => (way.width / way.columns > best.width / best.columns ? way : best));
}

/** People on a stage have no shape of their own: they fill what the others leave them. */
export function shareStage({ width, height, taken }: Room, chosen = 1 - comfortable.part): Shares {
  const beside = Math.round((width + taken) * chosen);
  if (width - beside - gap >= least.column) return { isBeside: true, width: beside, height };
  const row = Math.max(comfortable.row, height > width ? height * 0.4 : 0);
  return { isBeside: false, width, height: Math.round(height - row - gap) };
}
