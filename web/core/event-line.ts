import type { EventRecord } from "../../protocol/event-record.ts";

export type EventLife = "to come" | "on" | "over";

/** An event as its menu sees it. */
export interface ListedEvent {
  event: EventRecord;
  /** The user is its host. */
  isOwn: boolean;
  life: EventLife;
  /** The menu stands in a room: nothing in it leads out of that. */
  isInRoom: boolean;
}

/** A line in the menu of an event. */
export interface EventLine {
  icon: string;
  caption: string;
  isShown: (listed: ListedEvent) => boolean;
  press: (event: EventRecord) => unknown;
}
