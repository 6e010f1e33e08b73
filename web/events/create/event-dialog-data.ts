import type { EventKind } from "../../../protocol/enumerations.ts";

/** A new event, on the day `todayDate` when given; or a stored one, to change or to make a new one from. */
export interface EventDialogData {
  kind: EventKind;
  todayDate?: Date | undefined;
  eventid?: number;
  type?: "reSchedule" | undefined;
}

/** Saved or closed; or back to the choice of a kind. */
export type EventDialogResult = "close" | "back";

/** What the choice of a kind opens with. Without data it is the dashboard's, which also offers rapid events. */
export interface KindChooserData {
  todayDate?: Date | undefined;
  isDashboard?: boolean;
}
