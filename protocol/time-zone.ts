export function isZone(name: string) {
  try {
    return !!new Intl.DateTimeFormat("en", { timeZone: name });
  } catch {
    return false;
  }
}

/** Browsers say "Etc/Unknown" where the system has no zone: that is UTC. */
export const knownZone = (timeZone?: string) => (timeZone && isZone(timeZone) ? timeZone : "UTC");
