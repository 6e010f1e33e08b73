import * as v from "valibot";

/** What a scoring service tells of a match, for the picture over a stream. `view` names what to show. */
export const liveOverlayData = v.object({
  view: v.pipe(v.union([v.number(), v.string()]), v.transform(Number)),
  /** Each value has its place in one panel or several. An absent one stays as it was; null empties it. */
  values: v.record(v.string(), v.unknown()),
  /** The last balls that were bowled. */
  balls: v.nullish(v.array(v.string()), []),
  isSecondInningsStarted: v.nullish(v.boolean(), true),
});
export interface LiveOverlayData extends v.InferOutput<typeof liveOverlayData> {}

const figures = v.fallback(v.array(v.unknown()), []);
const amount = v.fallback(v.pipe(v.union([v.number(), v.string()]), v.transform(Number)), 0);
const name = v.fallback(v.string(), "");
const over = v.object({ totalRuns: amount, wickets: amount, wicketsData: v.fallback(v.array(v.string()), []) });
const overs = v.fallback(v.array(over), []);

/** A match over by over: the first team's figures, then the second's. */
export const matchChartData = v.object({
  team1Name: name,
  team2Name: name,
  team1TotalRuns: amount,
  team2TotalRuns: amount,
  team1TotalWickets: amount,
  team2TotalWickets: amount,
  oversChartData: figures,
  team1RunsChartData: figures,
  team2RunsChartData: figures,
  /** The wickets of each over: how high their dots stand, and what these say. */
  team1WicketRunsData: v.fallback(v.array(figures), []),
  team2WicketRunsData: v.fallback(v.array(figures), []),
  team1WicketTPData: v.fallback(v.array(figures), []),
  team2WicketTPData: v.fallback(v.array(figures), []),
  barChartStepSizeY: amount,
  overs: amount,
  overAndWorm: v.fallback(v.object({ team1: overs, team2: overs }), { team1: [], team2: [] }),
});
export interface MatchChartData extends v.InferOutput<typeof matchChartData> {}
export type OverAndWormEntry = v.InferOutput<typeof over>;

/** Where pages ask for scores. Pictures follow by the path that the service gives them. */
export const scorePaths = { overlay: "/scores/overlay", charts: "/scores/charts", picture: "/scores/picture" };

/** What the overlay page sends its frame instead of a picture while the match has no score. */
export const noScore = "no score";
/** What it sends when no newer score comes: the last picture stays. */
export const oldScore = "old score";
