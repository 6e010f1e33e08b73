/** When something is seen and moves: in cycles, with pauses between them. All in milliseconds. */
export interface Schedule {
  /** By `pageTime`. */
  begin: number;
  delay: number;
  cycle: number;
  pause: number;
  playOnce: boolean;
}

/** Page and worker read the same time from it, also after the computer slept. */
export const pageTime = () => Date.now();

/** Whether it is seen at this moment, and how far its cycle has come. */
export function scheduleAnimationFrame({ begin, delay, cycle, pause, playOnce }: Schedule, now: number) {
  const elapsed = now - begin - delay;
  if (elapsed < 0 || (playOnce && elapsed >= cycle)) return { active: false, elapsedMs: 0 };
  const elapsedMs = playOnce || cycle === Infinity ? elapsed : elapsed % (cycle + pause);
  return { active: elapsedMs < cycle, elapsedMs };
}
