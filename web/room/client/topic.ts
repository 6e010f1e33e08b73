import type { NotificationHandlers, NotificationName, RoomSnapshot } from "../../../protocol/room/room.ts";

/** One subject of the room: its fields and operations, and the members below, which only the room client calls. */
export interface Topic<Kept extends object = object> {
  readonly notifications?: NotificationHandlers;
  /** Notifications that come many times a second in a full room, so that the page is redrawn once for several. */
  readonly frequent?: readonly NotificationName[];
  /** Notifications for which the page isn't redrawn, as whoever shows them listens to them. */
  readonly drawnApart?: readonly NotificationName[];
  /** Takes this topic's part of the room's state after a join. Lower topics have taken theirs. */
  applySnapshot?(snapshot: RoomSnapshot): void;
  /** Stops everything and forgets what the room has sent, when it is left or the connection is lost. */
  clear?(): void;
  /** Also forgets what I wrote and opened, when the room is left. */
  forget?(): void;
  /** What is kept over a reload: plain data, under names that no other topic uses. */
  keep?(): Kept;
  /** Takes back what `keep` returned, before the join. Not called when the page was opened anew. */
  restore?(kept: Partial<Kept>): void;
}
