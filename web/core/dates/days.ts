import { chosenZone } from "./zone.ts";
import { formatInstant, instantIn } from "./format.ts";

/**
 * The calendar day that an instant falls on by the user's clocks. Days are dates as pickers take them: what counts is
 * their year, month and date as this device reads them, whatever instant that is.
 */
export const dayOf = (instant: number, timeZone = chosenZone()) =>
  new Date(`${formatInstant(instant, "yyyy-MM-dd", timeZone)}T00:00`);

/** The instant at which a calendar day begins by the user's clocks. */
export const beginningOf = (day: Date) => instantIn(chosenZone(), day, "00:00");
