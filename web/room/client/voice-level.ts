/** Where each level ends, in decibels. There is no level 1. */
const ends = [
  [-60, 0],
  [-44, 2],
  [-33, 3],
  [-25, 4],
  [-18, 5],
  [-13, 6],
  [-8, 7],
  [-3, 8],
  [0, 9],
] as const;

/** The voice level that others see, 0 or 2 to 9. A sound of 0 dB or more is noise. */
export const voiceLevel = (decibels: number) => ends.find(([end]) => decibels < end)?.[1] ?? 0;
