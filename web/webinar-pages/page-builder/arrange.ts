/*
 * Computes where blocks of a canvas go when they are added, stacked, lined up or spread. The
 * functions return new lists or positions and leave the given ones untouched, so callers must take
 * the result. Lining up and spreading go through withPlace, which leaves locked blocks where they
 * are, though their positions still count in the calculation.
 */
import { canvas, type RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import type { Box } from "../../core/boxes.ts";

type Blocks = readonly RegistrationBlock[];

const gap = 10;
/**
 * Boxes exactly 10 apart still count as overlapping: beside a right edge at 100, a neighbour at
 * 110 is too close and one at 111 is free.
 */
const overlap = (a: Box, b: Box) =>
  a.x + a.width + gap >= b.x &&
  b.x + b.width + gap >= a.x &&
  a.y + a.height + gap >= b.y &&
  b.y + b.height + gap >= a.y;

/** A free place for a new block: in the middle, as high as there is room. */
export function freePlace({ width, height }: Pick<Box, "width" | "height">, blocks: Blocks) {
  const x = Math.max(50, (canvas.width - width) / 2);
  const places = blocks.map(({ position }) => position).filter((box) => box.width || box.height);
  for (let y = 50; y <= 1520; y += 30)
    if (!places.some((place) => overlap({ x, y, width, height }, place))) return { x, y };
  // Reached when the 50 rows from 50 to 1520 are taken. With the lowest edge at 1900, the block
  // goes to 1950.
  return { x, y: Math.max(50, ...places.map((place) => place.y + place.height)) + 50 };
}

/** The nearest place inside the canvas, which grows downwards. */
export const onCanvas = ({ width }: Pick<Box, "width">, x: number, y: number) => ({
  x: Math.max(0, Math.min(x, canvas.width - width)),
  y: Math.max(0, y),
});

/** Numbers the stacking order from 100 on. */
function renumbered(blocks: Blocks): RegistrationBlock[] {
  // Equal numbers keep the order of the list, as sort is stable. 5, 900 and 7 become 100, 102 and
  // 101, while the list itself stays in its order.
  const order = [...blocks].sort((one, other) => one.zIndex - other.zIndex).map(({ id }) => id);
  return blocks.map((block) => ({ ...block, zIndex: 100 + order.indexOf(block.id) }));
}

/**
 * The extreme number just decides the sorting and is replaced at once: bringing the first of 100,
 * 101, 102 to the front gives 102, 100, 101.
 */
export const moveInStack = (blocks: Blocks, id: string, to: "front" | "back") =>
  renumbered(
    blocks.map((block) => (block.id === id ? { ...block, zIndex: to === "front" ? 999_999 : -999_999 } : block)),
  );

export const isAtFront = (blocks: Blocks, { zIndex }: RegistrationBlock) =>
  blocks.every((block) => block.zIndex <= zIndex);
export const isAtBack = (blocks: Blocks, { zIndex }: RegistrationBlock) =>
  blocks.every((block) => block.zIndex >= zIndex);

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Ways to line up the selected blocks by their outermost edges. */
export const alignments = [
  {
    icon: "align_horizontal_left",
    hint: "Align left edges of selected elements",
    place: (box: Box, all: Box[]) => ({ x: Math.min(...all.map(({ x }) => x)), y: box.y }),
  },
  {
    icon: "align_horizontal_center",
    hint: "Align horizontal centers of selected elements",
    // This is the mean of the centres, not the middle between the outer edges: 0 to 100 and 200 to
    // 250 have centres 50 and 225, so both are centred on 137.5 and start at 87.5 and 112.5.
    place: (box: Box, all: Box[]) => ({ x: mean(all.map(({ x, width }) => x + width / 2)) - box.width / 2, y: box.y }),
  },
  {
    icon: "align_horizontal_right",
    hint: "Align right edges of selected elements",
    place: (box: Box, all: Box[]) => ({ x: Math.max(...all.map(({ x, width }) => x + width)) - box.width, y: box.y }),
  },
  {
    icon: "align_vertical_top",
    hint: "Align top edges of selected elements",
    place: (box: Box, all: Box[]) => ({ x: box.x, y: Math.min(...all.map(({ y }) => y)) }),
  },
  {
    icon: "align_vertical_center",
    hint: "Align vertical centers of selected elements",
    place: (box: Box, all: Box[]) => ({
      x: box.x,
      y: mean(all.map(({ y, height }) => y + height / 2)) - box.height / 2,
    }),
  },
  {
    icon: "align_vertical_bottom",
    hint: "Align bottom edges of selected elements",
    place: (box: Box, all: Box[]) => ({
      x: box.x,
      y: Math.max(...all.map(({ y, height }) => y + height)) - box.height,
    }),
  },
] as const;
export type Alignment = (typeof alignments)[number];

/** Moves a block unless it is locked. Others line up with locked ones too. */
const withPlace = (block: RegistrationBlock, place: Partial<Box>): RegistrationBlock =>
  block.locked ? block : { ...block, position: { ...block.position, ...place } };

export function aligned(blocks: Blocks, selected: ReadonlySet<string>, { place }: Alignment) {
  // Taken from the positions before any move, so the result doesn't depend on the order of the
  // blocks.
  const all = blocks.filter(({ id }) => selected.has(id)).map(({ position }) => position);
  return blocks.map((block) => (selected.has(block.id) ? withPlace(block, place(block.position, all)) : block));
}

/** Spreads blocks evenly between the first and the last, which stay, by their left or upper edges. */
export function distributed(blocks: Blocks, selected: ReadonlySet<string>, axis: "x" | "y") {
  const order = blocks
    .filter(({ id }) => selected.has(id))
    .sort((one, other) => one.position[axis] - other.position[axis]);
  const [first, last] = [order[0]?.position[axis] ?? 0, order.at(-1)?.position[axis] ?? 0];
  // Edges at 0, 50 and 300 give a step of 150, so the middle block moves to 150.
  const step = (last - first) / (order.length - 1);
  return blocks.map((block) => {
    const index = order.indexOf(block);
    return index < 0 ? block : withPlace(block, { [axis]: first + step * index });
  });
}
