/** Seconds off from the others beyond which a player jumps to where they are. */
export const astray = 0.5;

const unheard = 0.01;
const steps = [
  { beyond: 0.1, change: 0.02 },
  { beyond: 0.04, change: 0.01 },
];

/** The speed that brings a player back to the others unnoticed. `behind` is in seconds, below 0 when it is ahead. */
export function speedFor(behind: number, speed: number) {
  const distance = Math.abs(behind);
  const step = steps.find(({ beyond }) => distance > beyond);
  if (step) return 1 + Math.sign(behind) * step.change;
  const isOnTheWay = distance > unheard && (speed - 1) * behind > 0;
  return isOnTheWay ? speed : 1;
}
