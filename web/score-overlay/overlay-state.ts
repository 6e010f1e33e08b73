import type { LiveOverlayData, MatchChartData } from "../../protocol/live-scores.ts";

/** Everything from which the panels are drawn. */
export interface OverlayState {
  view: number;
  /** The last value of each field, from all replies. */
  values: Record<string, unknown>;
  balls: readonly string[];
  isSecondInnings: boolean;
  /** The service's own answer, which may differ from `isSecondInnings` in a test match. */
  isSecondInningsStarted: boolean;
  hasEnded: boolean;
  /** Whether messages replace the teams' names below the score. The first reply decides. */
  hasMessages: boolean;
  /** Whether to show what is still needed to win. Each summary decides, for all panels. */
  showsNeed: boolean;
  /** Whether the match is counted in balls. Once told, this stays for the bowler's card. */
  countsBalls: boolean;
  charts: MatchChartData | null;
}

const isSet = (value: unknown) => value === true || value === "true";
const isOne = (value: unknown) => String(value) === "1";
const summaryView = 8;

/** A batter's fields in the score bar, emptied when they are out. */
const batter = ["Name", "Balls", "Fours", "Runs", "Sixers", "ProfileImange"];
const emptied = (number: number) => Object.fromEntries(batter.map((field) => [`batsman${String(number)}${field}`, ""]));

export const laterInnings = (values: OverlayState["values"]) => ({
  team1: isSet(values["thirdInningt1"]),
  team2: isSet(values["thirdInningt2"]),
  both: isSet(values["fourthInningt1"]) || isSet(values["fourthInningt2"]),
});

/** The state after a reply. */
export function withReply(before: OverlayState | null, reply: LiveOverlayData): OverlayState {
  const { view, values: told, balls, isSecondInningsStarted } = reply;
  const isOut = (number: number) => view === 1 && isOne(told[`batsman${String(number)}IsOut`]);
  const values = { ...before?.values, ...told, ...(isOut(1) ? emptied(1) : {}), ...(isOut(2) ? emptied(2) : {}) };
  const isTest = isSet(values["isTestMatch"]);
  const later = laterInnings(values);
  const hasLater = later.team1 || later.team2 || later.both;
  const hasEnded = isOne(told["isMatchEnded"]);
  const isNeeded = isTest ? hasLater : isSecondInningsStarted && !hasEnded;
  return {
    view,
    values,
    balls,
    isSecondInnings: view === summaryView && isTest ? hasLater : isSecondInningsStarted,
    isSecondInningsStarted,
    hasEnded: hasEnded || view === 40,
    hasMessages: before?.hasMessages ?? isShown(told["showInfoWithT1Buttom"]),
    showsNeed: view === summaryView ? isNeeded : (before?.showsNeed ?? true),
    countsBalls: (before?.countsBalls ?? false) || String(told["oversOrBalls"]).trim() === "BALLS",
    charts: before?.charts ?? null,
  };
}

const isShown = (flag: unknown) => !!flag && flag !== "0" && flag !== "false";
