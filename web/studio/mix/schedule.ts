/** When something is shown and moves, in cycles with pauses. All in milliseconds. */
export interface Schedule {
  /** When it begins, by `pageTime`. */
  begin: number;
  delay: number;
  cycle: number;
  pause: number;
  playOnce: boolean;
}

/** The computer's time, which page and worker read alike, also after a sleep. */
export const pageTime = () => Date.now();

/** Whether something is shown at this moment, and how far its cycle is. */
export function scheduleAnimationFrame({ begin, delay, cycle, pause, playOnce }: Schedule, now: number) {
  const elapsed = now - begin - delay;
  if (elapsed < 0 || (playOnce && elapsed >= cycle)) return { active: false, elapsedMs: 0 };
  const elapsedMs = playOnce || cycle === Infinity ? elapsed : elapsed % (cycle + pause);
  return { active: elapsedMs < cycle, elapsedMs };
}
