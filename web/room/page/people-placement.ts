/** How many people are in a row, and how large each is drawn. */
export interface Placement {
  columns: number;
  width: number;
  height: number;
  /** Whether they don't all fit, so that the grid scrolls. */
  scrolls: boolean;
}

export const gap = 8;
// Shapes of tiles: their width divided by their height.
const uprightPhone = 0.52;
const narrowest = 1.2; // shows two thirds of a camera's picture
const widest = 1.95;
const cameraShape = 1.45;
/** How much of the next row shows. */
const edge = 0.2;

/**
 * Chooses the rows that show most of everybody's picture at the same size, or those with so many people. Beside a
 * shared screen no tile is upright.
 */
export function placePeople(
  count: number,
  stageWidth: number,
  stageHeight: number,
  isBeside = false,
  inRow?: number,
): Placement {
  const isPhone = !isBeside && stageWidth < 560 && stageWidth > 300 && stageHeight > stageWidth;
  const least = isPhone ? { width: 140, height: 112 } : { width: 112, height: 68 };
  const wanted = inRow ?? (isPhone && count > 3 ? 2 : undefined);
  const [fewest, most] = wanted && wanted <= count ? [wanted, wanted] : [1, count];

  let best: Placement = { columns: 1, width: 0, height: 0, scrolls: false };
  for (let columns = fewest; columns <= most; columns++) {
    const place = withinShape(
      share(stageWidth, columns),
      share(stageHeight, Math.ceil(count / columns)),
      isBeside ? cameraShape : isPhone ? uprightPhone : narrowest,
      count === 1 && !isBeside ? 3 : widest,
    );
    const isSeen = place.width >= least.width && place.height >= least.height;
    if (isSeen && worth(place) > worth(best)) best = { columns, ...place, scrolls: false };
  }
  return best.width || count === 0 ? best : placeInScrollingRows(stageWidth, stageHeight, least, wanted);
}

/**
 * Rows that scroll, with people about as small as the most that fit. The next row shows a little at the lower edge, as a
 * sign that there is more.
 */
function placeInScrollingRows(
  stageWidth: number,
  stageHeight: number,
  least: { width: number; height: number },
  inRow?: number,
): Placement {
  const columns = inRow ?? Math.max(1, Math.floor((stageWidth + gap) / (least.width + gap)));
  const rows = Math.max(1, Math.floor((stageHeight + gap) / (least.height + gap)));
  const [width, height] = [share(stageWidth, columns), share(stageHeight, rows + edge)];
  return { columns, ...withinShape(width, height, uprightPhone, widest), scrolls: true };
}

const share = (length: number, parts: number) => Math.max(0, Math.floor((length - gap * (parts - 1)) / parts));

const withinShape = (width: number, height: number, least: number, most: number) => ({
  width: Math.floor(Math.min(width, height * most)),
  height: Math.floor(Math.min(height, width / least)),
});

/** How good a size is: its area, less for shapes that cut off much of a camera's picture. */
function worth({ width, height }: { width: number; height: number }) {
  if (!width || !height) return 0;
  const shape = width / height / cameraShape;
  return width * height * Math.min(shape, 1 / shape) ** 0.6;
}
