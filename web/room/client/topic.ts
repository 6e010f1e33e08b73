import type { NotificationHandlers, RoomSnapshot } from "../../../protocol/room/room.ts";

/** One subject of the room: its fields, its operations, and the three members below, which the room client keeps to itself. */
export interface Topic {
  readonly notifications?: NotificationHandlers;
  /** Takes this topic's part of the state that a join brings. Lower topics have taken theirs. */
  applySnapshot?(snapshot: RoomSnapshot): void;
  /** Ends what runs and puts the start values back, when the room is left or has to be joined again. */
  clear?(): void;
}
