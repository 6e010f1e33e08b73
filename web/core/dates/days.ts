import { chosenZone } from "./zone.ts";
import { formatInstant, instantIn } from "./format.ts";

/**
 * The user's calendar day at an instant. Days are dates as pickers take them: only their year, month and date on this
 * device count.
 */
export const dayOf = (instant: number, timeZone = chosenZone()) =>
  new Date(`${formatInstant(instant, "yyyy-MM-dd", timeZone)}T00:00`);

/** When a calendar day begins for the user. */
export const beginningOf = (day: Date) => instantIn(chosenZone(), day, "00:00");
