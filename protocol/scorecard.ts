import * as v from "valibot";

/** The most clips of one kind: each moment that is counted has one. */
const mostClips = 99;
const count = v.pipe(
  v.unknown(),
  v.transform((told) => {
    const number = Number(told);
    return Number.isInteger(number) && number > 0 ? Math.min(number, mostClips) : 0;
  }),
);
/** A figure as it is shown. */
const figure = v.pipe(
  v.unknown(),
  v.transform((told) => (typeof told === "number" || typeof told === "string" ? String(told).slice(0, 12) : "")),
);
const name = v.fallback(v.string(), "");

const batsman = v.object({
  playerName: name,
  totalruns: v.optional(figure, ""),
  nooffours: v.optional(count, 0),
  noofSiXes: v.optional(count, 0),
  /** Whether this batter was dismissed. */
  Wickets: v.optional(v.pipe(v.unknown(), v.transform(Boolean)), false),
});
export interface Batsman extends v.InferOutput<typeof batsman> {}

const bowler = v.object({
  playerName: name,
  Overs: v.optional(figure, ""),
  /** Runs that this bowler conceded. */
  totalruns: v.optional(figure, ""),
  Wickets: v.optional(count, 0),
});
export interface Bowler extends v.InferOutput<typeof bowler> {}

const side = { Batsmen: v.optional(v.array(batsman), []), Bowlers: v.optional(v.array(bowler), []) };

/** The score card beside a match's clips, by the names of its teams. The first one batted first. */
const scoreCardDocument = v.record(v.string(), v.object(side));
export type ScoreCardDocument = v.InferOutput<typeof scoreCardDocument>;

export const highlightScoreCard = v.pipe(
  scoreCardDocument,
  v.transform((teams) => Object.entries(teams).slice(0, 2)),
  v.minLength(1),
  v.transform((teams) => teams.map(([name, players]) => ({ name, ...players }))),
);
export type HighlightScoreCard = v.InferOutput<typeof highlightScoreCard>;
