import type { RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import type { Box } from "../../core/boxes.ts";

/** Pixels below a block up to which others keep their distance to it, and pixels left when it would cover others. */
const [near, close] = [40, 10];
/** Pixels by which boxes may reach into those below them. */
const slack = 8;

const isAbove = (one: Box, other: Box) =>
  one.y + one.height <= other.y + slack && one.x < other.x + other.width && other.x < one.x + one.width;

/** Gives blocks other heights, by id. What one of them would cover moves down, with everything below it. */
export function withHeights(blocks: readonly RegistrationBlock[], heights: ReadonlyMap<string, number>) {
  const places: { before: Box; now: Box }[] = [];
  const moved = new Map<string, RegistrationBlock>();
  for (const block of blocks.toSorted((one, other) => one.position.y - other.position.y)) {
    const { id, position: before } = block;
    const above = places.filter((place) => isAbove(place.before, before));
    const distances = above.map((place) => before.y - place.before.y - place.before.height);
    const y = Math.max(
      distances.some((distance) => distance < near) ? 0 : before.y,
      ...above.map(({ now }, index) => {
        const end = now.y + now.height;
        const distance = distances[index] ?? 0;
        return end + (distance < near ? distance : end + close > before.y ? near : close);
      }),
    );
    const height = heights.get(id) ?? before.height;
    const now = { ...before, y, height };
    places.push({ before, now });
    if (y !== before.y || height !== before.height) moved.set(id, { ...block, position: now });
  }
  return blocks.map((block) => moved.get(block.id) ?? block);
}
