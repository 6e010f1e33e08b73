/*
 * Builds the match summary as one block for each innings, each made of the batting side's totals,
 * its batters and the other side's bowlers. `summary` chooses the innings and the foot, `section`
 * gathers the rows, and `line` writes one player. Key prefixes such as "t1" or "t2_2" choose the
 * figures, the ending "_2" standing for a later innings.
 */
import { ballsToOvers } from "./figures.ts";
import { countsBalls, hasBatted, totals } from "./lists.ts";
import { rowsOf, text } from "./markup.ts";
import { laterInnings } from "./overlay-state.ts";
import { type PanelData, titled } from "./panel-parts.ts";

/** Both teams' figures side by side, with all innings of a test match. */
export function summary(from: PanelData) {
  const { state, of } = from;
  const { values, isSecondInningsStarted, showsNeed, hasEnded } = state;
  const isTest = String(values["isTestMatch"]) === "true";
  const later = laterInnings(values);
  const hasLater = isTest && (later.team1 || later.team2 || later.both);
  // Each pair is the batting side, then the bowling side. The second block also appears when a
  // test match has later innings, even if `isSecondInningsStarted` is false.
  const sections = [
    section(from, "t1", "t2"),
    ...(isSecondInningsStarted || hasLater ? [section(from, "t2", "t1")] : []),
    ...(isTest && (later.team1 || later.both) ? [section(from, "t1_2", "t2_2")] : []),
    ...(isTest && (later.team2 || later.both) ? [section(from, "t2_2", "t1_2")] : []),
  ];
  const needed = `Need <b>${of("requiredRuns")}</b> From <b>${of("remainingOvers")}</b> Overs <b>${of("RRR")}</b> RRR`;
  const isDecided = hasEnded && (isTest ? hasLater : isSecondInningsStarted);
  // The result goes before the need, and without either the foot is left out.
  const foot = isDecided ? of("result") : showsNeed ? needed : "";
  return titled(from, "Match Summary", sections.join(""), foot, "summary");
}

function section(from: PanelData, batted: string, bowled: string) {
  const { state, of } = from;
  // Later innings give `totals` their own labels, always show overs and never mark a batter as
  // still in.
  const isLater = batted.endsWith("_2");
  const labels = isLater ? ["Overs", "RR"] : [];
  const isInBalls = !isLater && countsBalls(from);
  // Only those who have batted, as there is no room for more.
  const hitters = rowsOf(state.values[`${batted}Batting`])
    .filter(hasBatted)
    .map((row) =>
      line(from, row, !isLater && String(row["isOut"]) === "0", text(row["runsScored"]), text(row["ballsFaced"])),
    );
  const bowlers = rowsOf(state.values[`${bowled}Bowling`]).map((row) => {
    const balls = Number(row["balls"]);
    return line(
      from,
      row,
      false,
      `${text(row["runs"])}/${text(row["wickets"])}`,
      isInBalls ? String(balls) : ballsToOvers(balls),
    );
  });
  return `<div class="innings"><h2>${of(`${batted}Name`)}</h2>${totals(from, batted, ...labels)}<ul>${hitters.join("")}</ul><ul>${bowlers.join("")}</ul></div>`;
}

/**
 * `value` and `small` go in as markup, so callers escape them.
 */
const line = ({ state }: PanelData, row: Record<string, unknown>, isIn: boolean, value: string, small: string) =>
  `<li><span>${shortName(row, String(state.values["firstnamefirst"]) === "1")}${isIn ? "*" : ""}</span><b>${value}</b><small>${small}</small></li>`;

/**
 * Shortens the second name to an initial: Ann Lee becomes "Ann L." with the first name first, else
 * "Lee A.". Spreading the string takes a whole character even where it fills two UTF-16 units.
 */
function shortName({ firstName, lastName }: Record<string, unknown>, isFirstNameFirst: boolean) {
  const [first, last] = [firstName, lastName].map((name) => (typeof name === "string" ? name : ""));
  const [whole = "", other = ""] = isFirstNameFirst ? [first, last] : [last, first];
  return text(`${whole} ${other ? `${[...other][0] ?? ""}.` : ""}`);
}
