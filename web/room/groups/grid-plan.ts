import { GroupLayout } from "../../../protocol/enumerations.ts";
import type { GroupRecord } from "../../../protocol/room/group-record.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { Box } from "../../core/boxes.ts";
import type { Person } from "../tiles/person-tile.ts";
import { columnsOf, fieldAt, shapes } from "./grid-shape.ts";
import { outlineOf } from "./outline.ts";

const tileInset = 10;
const lineInset = 4.5;

/** A place in the grid: a participant, me, or a group that hides its members. */
export interface Cell {
  id: string;
  group: GroupRecord;
  kind: "peer" | "me" | "hidden";
  peer: Person;
  /** Whether it has the group's header. */
  isFirst: boolean;
}

export interface GridPlan extends Box {
  /** The tiles, in the order of the cells. */
  tiles: Box[];
  /** The area of my group. */
  myGroupBox: Box | null;
  outlines: { groupId: string; isMine: boolean; path: string }[];
}

interface People {
  GS_myGroupId: string | null;
  PS_peers: readonly PeerRecord[];
  ME_me: { id: string } | null;
}

/** The people in the grid, group by group. In my group I come last. */
export function cellsOf(groups: readonly GroupRecord[], { GS_myGroupId, PS_peers, ME_me }: People): Cell[] {
  const known = new Map(PS_peers.map((peer) => [peer.id, peer]));
  return groups.flatMap((group) => {
    const isMine = group.id === GS_myGroupId;
    if (group.isAnonymous && !isMine) return { id: group.id, group, kind: "hidden", peer: null, isFirst: true };
    const others = group.peers.flatMap((peerId) => known.get(peerId) ?? []);
    const cells = others.map((peer, index): Cell => ({ id: peer.id, group, kind: "peer", peer, isFirst: index === 0 }));
    if (ME_me && group.peers.includes(ME_me.id))
      cells.push({ id: ME_me.id, group, kind: "me", peer: null, isFirst: !cells.length });
    return cells;
  });
}

/** Plans where everything stands, in the grid's own measure. */
export function planGrid(
  cells: readonly Pick<Cell, "group">[],
  myGroupId: string | null,
  layout: GroupLayout,
  area: { width: number; height: number },
): GridPlan {
  const columns = columnsOf(layout, cells.length, area.width, area.height);
  const fieldsOfGroups = Map.groupBy(cells.keys(), (index) => cells[index]?.group.id ?? "");
  const places = [...fieldsOfGroups.values()].flatMap((indices) => fromLeft(indices, columns));
  const fields = places.map((place) => {
    const { x, y } = fieldAt(layout, place, columns);
    return shapes[layout].field.map((corner) => ({ x: x + corner.x, y: y + corner.y }));
  });
  const outlines = [...fieldsOfGroups].map(([groupId, indices]) => ({
    groupId,
    isMine: groupId === myGroupId,
    path: outlineOf(
      indices.map((index) => fields[index] ?? []),
      lineInset,
      layout === GroupLayout.Hexagon ? 14 : 20,
    ),
  }));
  const mine = fields.filter((_, index) => cells[index]?.group.id === myGroupId);
  return {
    ...boxAround(fields.flat()),
    tiles: fields.map((field) => tileIn(boxAround(field), layout)),
    myGroupBox: mine.length ? boxAround(mine.flat()) : null,
    outlines: outlines.sort((one, other) => Number(one.isMine) - Number(other.isMine)), // mine above the others
  };
}

/** Places with each row from left to right, so that a group's first one is where people look for its header. */
function fromLeft(places: readonly number[], columns: number) {
  const rows = Map.groupBy(places, (place) => Math.floor(place / columns));
  return [...rows].flatMap(([row, inRow]) => (row % 2 ? inRow.reverse() : inRow));
}

function boxAround(points: readonly { x: number; y: number }[]): Box {
  if (!points.length) return { x: 0, y: 0, width: 0, height: 0 };
  const [across, down] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [x, y] = [Math.min(...across), Math.min(...down)];
  return { x, y, width: Math.max(...across) - x, height: Math.max(...down) - y };
}

/** The area of a tile in its cell. A hexagon keeps the same distance from all six edges. */
function tileIn({ x, y, width, height }: Box, layout: GroupLayout): Box {
  const down = tileInset;
  const across = layout === GroupLayout.Hexagon ? (tileInset * width) / height : tileInset;
  return { x: x + across, y: y + down, width: width - 2 * across, height: height - 2 * down };
}
