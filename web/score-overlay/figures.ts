/** A number of balls as overs: 14 are "2.2". */
export const ballsToOvers = (balls: number) => `${String(Math.floor(balls / 6))}.${String(balls % 6)}`;

const rate = (runs: number, balls: number, of: number) => (balls > 0 ? (runs / balls) * of : 0).toFixed(2);

/** Runs for each hundred balls. */
export const formulaSR = (runs: number, balls: number) => rate(runs, balls, 100);
/** Runs for each over. */
export const formulaEcon = (runs: number, balls: number) => rate(runs, balls, 6);

export function formulaEconOV(runs: number, overs: string) {
  const [whole = 0, begun = 0] = overs.split(".").map(Number);
  return formulaEcon(runs, whole * 6 + begun);
}
