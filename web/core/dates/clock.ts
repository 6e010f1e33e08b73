let ahead = 0;

/** The platform's time, by which events begin and end: computers' own clocks may be wrong. Rooms have `RoomClock`. */
export const clock = {
  now: () => Date.now() + ahead,

  /** Sets the clock by the date of a new answer. That only has seconds, so a clock that is nearly right stays. */
  hear(date: string | null) {
    const off = Date.parse(date ?? "") - Date.now();
    if (!Number.isNaN(off)) ahead = Math.abs(off) > 60_000 ? off : 0;
  },
};
