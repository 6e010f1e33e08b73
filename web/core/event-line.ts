import type { EventRecord } from "../../protocol/event-record.ts";

export type EventLife = "to come" | "on" | "over";

/** An event as its menu needs it. */
export interface ListedEvent {
  event: EventRecord;
  /** Whether the user is its host. */
  isOwn: boolean;
  life: EventLife;
  /** Whether the menu is in a room, where nothing may lead out. */
  isInRoom: boolean;
}

/** A line in the menu of an event. */
export interface EventLine {
  icon: string;
  caption: string;
  isShown: (listed: ListedEvent) => boolean;
  press: (event: EventRecord) => unknown;
}
