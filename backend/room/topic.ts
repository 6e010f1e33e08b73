import type { RoomRequest } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Member, Right } from "./member.ts";

/** Everything of one subject of a running event: the requests of pages, and its part of the snapshot. */
export interface Topic {
  readonly requests: object;
  /** Who may send each request. One without a row here is refused. */
  readonly rights: object;
  /** Requests that change nothing in `snapshot` and `keep`, so that the room's state isn't stored for them. */
  readonly changesNothing?: readonly string[];
  /** Whether people outside a locked lobby get its part of the snapshot, too. All others come when they are let in. */
  readonly isToldOutside?: boolean;
  /** The part of the snapshot for `me`, or without `me` the part that is stored. */
  snapshot?(me?: Member): RoomSnapshot;
  /** What is stored beside the snapshot, as plain data. */
  keep?(): unknown;
  restore?(snapshot: RoomSnapshot, kept: unknown): void;
}

/** A right for each request. Where a row is missing, write who may send it: `inside`, `outsideToo`, `hosts` …. */
export type Rights<Requests extends Record<string, RoomRequest>> = { readonly [N in keyof Requests]: Right };

/** A state with what the snapshot says of it. What the snapshot leaves out stays. */
export function restored<State extends object>(
  state: State,
  snapshot: { readonly [N in keyof State]?: State[N] | undefined },
) {
  const names = Object.keys(state) as (keyof State)[];
  return Object.fromEntries(names.map((name) => [name, snapshot[name] ?? state[name]])) as State;
}
