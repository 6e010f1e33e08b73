import type { EventRecord } from "../../protocol/event-record.ts";

/** An event as its menu sees it. */
export interface ListedEvent {
  event: EventRecord;
  /** The user is its host. */
  isOwn: boolean;
  hasEnded: boolean;
}

/** A line in the menu of an event. */
export interface EventLine {
  icon: string;
  caption: string;
  isShown: (listed: ListedEvent) => boolean;
  press: (event: EventRecord) => unknown;
}
