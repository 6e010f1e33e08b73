const families = {
  "4": ["four", "singleFour", "playerFour"],
  "6": ["six", "singleSix", "playerSix"],
  W: ["allwicket", "singleWicket", "batsmanWicket"],
};
type Celebrated = keyof typeof families;

/** In seconds: each moment of a clip is shown for so long, and celebrated at its beginning. */
const moment = 20;
const celebration = 3;

/** What is celebrated when a clip stands at a place: a four, a six or a wicket. */
export function celebrationOf(kind: string, position: number, length: number): Celebrated | null {
  const isDue = position % (kind === "singleSix" ? Infinity : moment) < celebration;
  if (!length || position >= length || !isDue) return null;
  return (Object.keys(families) as Celebrated[]).find((mark) => families[mark].includes(kind)) ?? null;
}
