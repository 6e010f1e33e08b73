import type { EventKind } from "../../../protocol/enumerations.ts";

/** What the dialog is for: a new event, on `todayDate` if given, or a stored one that is changed or held again. */
export interface EventDialogData {
  kind: EventKind;
  todayDate?: Date | undefined;
  eventid?: number;
  type?: "reSchedule" | undefined;
}

/** "close": saved or closed. "back": back to the choice of a kind. */
export type EventDialogResult = "close" | "back";

/** Where the choice of a kind was opened. Without it, on the dashboard, which also offers rapid events. */
export interface KindChooserData {
  todayDate?: Date | undefined;
  isDashboard?: boolean;
}
