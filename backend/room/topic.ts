import type { RoomRequest } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { Member, Right } from "./member.ts";

/** Everything of one subject of a running event: what pages may ask, and its part of the snapshot. */
export interface Topic {
  readonly requests: object;
  /** Who may send each of them. One without a row here is refused. */
  readonly rights: object;
  /** Requests after which there is nothing new in `snapshot` and `keep`: the room's state is not written for them. */
  readonly changesNothing?: readonly string[];
  /** Its part of the snapshot is also for who waits outside a locked lobby. All other parts come when they are let in. */
  readonly isToldOutside?: boolean;
  /** As `me` is told of it; without `me`, as it is kept over a restart. */
  snapshot?(me?: Member): RoomSnapshot;
  /** What is kept over a restart beside the snapshot: plain data. */
  keep?(): unknown;
  restore?(snapshot: RoomSnapshot, kept: unknown): void;
}

/** Where a row is missing, write who may send the request: `inside`, `outsideToo`, `hosts` or another `Right`. */
export type Rights<Requests extends Record<string, RoomRequest>> = { readonly [N in keyof Requests]: Right };

/** A state as the snapshot tells it, and where it is silent as it was. */
export function restored<State extends object>(
  state: State,
  snapshot: { readonly [N in keyof State]?: State[N] | undefined },
) {
  const names = Object.keys(state) as (keyof State)[];
  return Object.fromEntries(names.map((name) => [name, snapshot[name] ?? state[name]])) as State;
}
