export const twoDigits = (part: number) => String(part).padStart(2, "0");

/** Milliseconds as "00:04:05". */
export function fullClockLabel(milliseconds: number) {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000));
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits).join(":");
}

/** Milliseconds as "04:05", or as "01:04:05" from an hour on. */
export const timerLabel = (milliseconds: number) => fullClockLabel(milliseconds).replace(/^00:/, "");

/** Milliseconds as "4:05", or as "1:04:05" from an hour on. */
export const formatClockLabel = (milliseconds: number) => timerLabel(milliseconds).replace(/^0/, "");
