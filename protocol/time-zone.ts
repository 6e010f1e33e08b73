export function isZone(name: string) {
  try {
    return !!new Intl.DateTimeFormat("en", { timeZone: name });
  } catch {
    return false;
  }
}

/** The time zone, or UTC where the system has none: there browsers say "Etc/Unknown". */
export const knownZone = (timeZone?: string) => (timeZone && isZone(timeZone) ? timeZone : "UTC");
