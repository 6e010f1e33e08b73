import type { NotificationHandlers, NotificationName, RoomSnapshot } from "../../../protocol/room/room.ts";

/** One subject of the room: its fields, its operations, and the members below, which the room client keeps to itself. */
export interface Topic<Kept extends object = object> {
  readonly notifications?: NotificationHandlers;
  /** Notifications that come many times a second in a full room: the page is drawn once for all of a moment. */
  readonly frequent?: readonly NotificationName[];
  /** Notifications whose every change is shown by whoever listens to it: for them the page is not drawn at all. */
  readonly drawnApart?: readonly NotificationName[];
  /** Takes this topic's part of the state that a join brings. Lower topics have taken theirs. */
  applySnapshot?(snapshot: RoomSnapshot): void;
  /** Ends what runs and drops what the room has sent: it is left, or lost and has to be joined again. */
  clear?(): void;
  /** Drops what I wrote and opened as well: the room is left. */
  forget?(): void;
  /** What goes along when the page is reloaded: plain data, under names that no other topic uses. */
  keep?(): Kept;
  /** Takes back what `keep` returned, before the join. Nothing is kept when the page was opened anew. */
  restore?(kept: Partial<Kept>): void;
}
