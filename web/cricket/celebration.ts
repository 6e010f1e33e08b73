const families = {
  "4": ["four", "singleFour", "playerFour"],
  "6": ["six", "singleSix", "playerSix"],
  W: ["allwicket", "singleWicket", "batsmanWicket"],
};
type Celebrated = keyof typeof families;

/** Seconds for which a clip shows one moment. Each is celebrated at its beginning. */
const moment = 20;
const celebration = 3;

/** What to celebrate at this position of a clip, if anything. */
export function celebrationOf(kind: string, position: number, length: number): Celebrated | null {
  const isDue = position % (kind === "singleSix" ? Infinity : moment) < celebration;
  if (!length || position >= length || !isDue) return null;
  return (Object.keys(families) as Celebrated[]).find((mark) => families[mark].includes(kind)) ?? null;
}
