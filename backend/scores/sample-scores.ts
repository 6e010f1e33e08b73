/*
 * Answers score queries for one built-in cricket match with panel values, chart data and drawn
 * pictures. A query is checked against the sample ids, then the balls are taken either from the
 * running match or, when a view is named, from the whole sample. Totals, rates, batting and
 * bowling figures are worked out anew from that list of balls on each call, so no score is stored
 * here. The overlay relies on the list being the beginning of the sample match, in order, because
 * its length is used to find the next ball.
 */
import type { LiveOverlayData, MatchChartData } from "../../protocol/live-scores.ts";
import { Refusal } from "../refusal.ts";
import { oversOf, sum } from "../streams/match-files.ts";
import { type RunningMatch, sampleIds } from "../streams/running-match.ts";
import { type Ball, sampleMatch, teams } from "../streams/sample-match.ts";
import type { MatchQuery, ScoreSource } from "./score-source.ts";

const oversOfInnings = 6;
/**
 * The panels that viewOf chooses between. A query can name other numbers as well; 3, for one,
 * makes overlayOf list the wickets of the first innings.
 */
const views = { scoreBar: 1, summary: 8, break: 14, lastOut: 19 };
const colours = ["#26578b", "#d25e24"];

const isWicket = (ball: Ball) => ball.isWicket;
/**
 * Runs per six balls: 10 runs from 8 balls give 7.50. Before the first ball there is nothing to
 * divide by, so dashes stand in its place.
 */
const runRate = (balls: readonly Ball[]) => (balls.length ? ((sum(balls) / balls.length) * 6).toFixed(2) : "--.--");
const code = (team: string) => team.slice(0, 3).toUpperCase();
const plural = (count: number, word: string) => `${String(count)} ${word}${count === 1 ? "" : "s"}`;

/**
 * Splits at the first space: a name of three words gives the first as firstName and the other two
 * as lastName. A single word leaves lastName empty.
 */
function nameOf(player: string) {
  const [firstName = "", ...last] = player.split(" ");
  return { firstName, lastName: last.join(" ") };
}

/** The sample match, as a scoring service tells it. */
export class SampleScores implements ScoreSource {
  readonly #match: RunningMatch;

  constructor(match: RunningMatch) {
    this.#match = match;
  }

  overlay({ clubId, matchId, view }: MatchQuery) {
    this.#expect(clubId, matchId);
    const { balls, isBreak } = this.#match.state();
    // A panel that is asked for by name shows the whole match.
    const reply = view ? overlayOf(sampleMatch, Number(view)) : overlayOf(balls, viewOf(balls, isBreak));
    return Promise.resolve(reply);
  }

  charts({ clubId, matchId, view }: MatchQuery) {
    this.#expect(clubId, matchId);
    // As in overlay, naming a view switches to the whole match; here the value itself makes no
    // difference.
    return Promise.resolve(chartsOf(view ? sampleMatch : this.#match.state().balls));
  }

  picture(path: string) {
    // The overlay gives team and player names as its picture paths, and this finds the team for
    // either. The index also picks the background colour, so colours must follow the order of
    // teams.
    const index = teams.findIndex(
      ({ name, players }) => path === name || (players as readonly string[]).includes(path),
    );
    const team = teams[index];
    if (!team) throw new Refusal("There is no such picture", 404);
    // A team gets its three letters and a player gets a figure on the team's colour. Text from the
    // path is drawn just in the first case, where it equals a known name.
    const content =
      path === team.name
        ? `<text x="50" y="62" font-family="Arial" font-size="34" font-weight="bold" text-anchor="middle" fill="#fff">${code(path)}</text>`
        : `<circle cx="50" cy="38" r="19" fill="#f3d9bd"/><path d="M14 104c4-48 68-48 72 0z" fill="#fff" opacity=".9"/>`;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" width="200" height="200"><rect width="100" height="100" fill="${colours[index] ?? ""}"/>${content}</svg>`;
    return Promise.resolve({ type: "image/svg+xml", bytes: new TextEncoder().encode(svg) });
  }

  /**
   * Throws before its callers have made a promise, so a refusal reaches their caller as an
   * exception and not as a rejected promise.
   */
  #expect(clubId?: string, matchId?: string) {
    // The club has to match exactly, but parseInt reads the leading digits of the match, so 12x
    // counts as 12. A missing match becomes NaN, which equals nothing and is refused.
    if (clubId !== sampleIds.clubId || Number.parseInt(matchId ?? "", 10) !== Number(sampleIds.matchId))
      throw new Refusal("There is no such match. The sample match has club 1 and match 1", 404);
  }
}

/** The panel that a broadcast would show now: for two balls who is out, else the score. */
function viewOf(balls: readonly Ball[], isBreak: boolean) {
  // The order matters: the end of the match wins over a break, and both win over a recent wicket.
  if (balls.length === sampleMatch.length) return views.summary;
  if (isBreak) return views.break;
  // A wicket is shown after the ball itself and after the next one; with the second ball after it,
  // the score returns unless another wicket has fallen.
  return balls.slice(-2).some(isWicket) ? views.lastOut : views.scoreBar;
}

export function overlayOf(balls: readonly Ball[], view: number): LiveOverlayData {
  const innings = ([0, 1] as const).map((number) => balls.filter((ball) => ball.innings === number));
  const last = balls.at(-1);
  // Before the first ball there is no last one, and the first innings counts as current.
  const number = last?.innings ?? 0;
  const current = innings[number] ?? [];
  const next = sampleMatch[balls.length];
  // The next ball knows who stands where after a wicket or a change of ends. After the final ball
  // of an innings the next one belongs to the other side or does not exist, so the last ball is
  // used.
  const atCrease = next?.innings === number ? next : last;
  const hasEnded = balls.length === sampleMatch.length;
  // One more than the first innings made: 40 runs set a target of 41.
  const target = sum(innings[0] ?? []) + 1;
  // With a target of 41, 33 runs made and 20 balls bowled, 8 runs are missing and 36 - 20 = 16
  // balls are left, a required rate of 3.00. Both are worked out in the first innings too, where
  // isChase keeps the message about them empty.
  const [missing, left] = [target - sum(innings[1] ?? []), oversOfInnings * 6 - (innings[1]?.length ?? 0)];
  const isChase = number === 1 && !hasEnded;
  const [one, two] = teams;
  // batters returns a new array, so sorting it in place disturbs nothing. On equal runs the one
  // who came in first stays ahead, and before the first ball there is no best.
  const best = batters(balls).sort((a, b) => b.runs - a.runs)[0];
  const bowler = last?.bowler ?? "";
  const bowled = balls.filter((ball) => ball.bowler === bowler);
  // Looks through both innings, so early in the second it can still be the last wicket of the
  // first.
  const out = balls.findLast(isWicket);
  // The values of both teams are spread first, so a key of the same name further down would
  // replace theirs. Names also serve as picture values, which picture() can resolve. The career
  // figures are fixed and do not follow the balls.
  const values = {
    ...Object.assign({}, ...teams.map((_, index) => teamValues(index, innings))),
    firstLogo: teams[number].name, // of the side that bats
    secondLogo: teams[1 - number]?.name,
    seriesName: "Harbour League Final",
    toss: `${one.name} won the toss and bat`,
    tTotal: sum(current),
    tWickets: current.filter(isWicket).length,
    overs: oversOf(current.length),
    runrate: runRate(current),
    rrOrRPB: "RR",
    oversOrBalls: "OVERS",
    isMatchEnded: hasEnded ? "1" : "0",
    firstnamefirst: 1,
    isTestMatch: "false",
    result: hasEnded ? `${two.name} won by ${plural(10 - (innings[1] ?? []).filter(isWicket).length, "wicket")}` : "",
    showScoreMsgForOpositTeam: `${one.name} ${String(target - 1)}`,
    showMsgForScoreNeeded: isChase ? `Need ${plural(missing, "run")} in ${plural(left, "ball")}` : "",
    requiredRuns: missing,
    remainingOvers: oversOf(left),
    RRR: left ? ((missing / left) * 6).toFixed(2) : "",
    ...personValues("batsman1", atCrease?.striker ?? "", balls),
    ...personValues("batsman2", atCrease?.nonStriker ?? "", balls),
    bowlerName: bowler,
    bowlerRuns: sum(bowled),
    bowlerWickets: bowled.filter(isWicket).length,
    bowlerOvers: oversOf(bowled.length),
    bowlerMaidens: maidensOf(bowled),
    bowlerProfileImange: bowler,
    ...personValues("lastOut", out?.striker ?? "", balls),
    lastOUtSixers: balls.filter(({ striker, runs }) => striker === out?.striker && runs === 6).length,
    lastOutString: out ? `b ${out.bowler}` : "",
    careerPlayerName: best?.name,
    careerProfileImage: best?.name,
    totalCareerMatches: 31,
    totalCareerRuns: 1204,
    batingCareerStrikeRate: "141.20",
    totalCareerWickets: 18,
    bowlingCareerEconomy: "7.85",
    manOfTheMatch: best?.name,
    momImagePath: best?.name,
    customTextId: "Presentation in ten minutes",
    currentPartnershipMap: partnershipOf(current, atCrease),
    partnerShip: wicketsOf(view === 3 ? (innings[0] ?? []) : current),
    teams: standings,
  };
  // The marks are the last six balls of the current innings, which can span two overs, and there
  // are fewer at its start.
  return {
    view,
    values,
    balls: current.slice(-6).map(({ mark }) => mark),
    isSecondInningsStarted: number === 1,
  };
}

/** The score and the over at each wicket. */
const wicketsOf = (innings: readonly Ball[]) =>
  innings.flatMap((ball, index) =>
    ball.isWicket ? [`${String(sum(innings.slice(0, index + 1)))} (${oversOf(index + 1)})`] : [],
  );

function teamValues(index: number, innings: readonly (readonly Ball[])[]) {
  const team = teams[index];
  if (!team) return {};
  // A team bats in the innings with its own index and bowls in the other: index 0 takes its
  // batting from innings 0 and its bowling from innings 1.
  const [batted = [], bowled = []] = [innings[index], innings[1 - index]];
  const t = `t${String(index + 1)}`;
  const told = batters(batted);
  return {
    [`${t}Name`]: team.name,
    [`${t}Code`]: code(team.name),
    [`${t}Logo`]: team.name,
    [`${t}Total`]: sum(batted),
    [`${t}Wickets`]: batted.filter(isWicket).length,
    [`${t}Overs`]: oversOf(batted.length),
    [`${t}RR`]: runRate(batted),
    [`${t}Extras`]: 0,
    [`${t}Players`]: team.players,
    [`${t}PlayerPics`]: team.players,
    [`${t}Batting`]: team.players.map((player) => {
      const own = told.find(({ name }) => name === player);
      // A player who has not been at the crease gets a name without figures, which differs from
      // one who is in with 0 runs.
      if (!own) return nameOf(player);
      const how = own.out ? `b ${own.out.bowler}` : "not out";
      return {
        ...nameOf(player),
        runsScored: own.runs,
        ballsFaced: own.balls,
        outStringNoLink: how,
        isOut: own.out ? "1" : "0",
      };
    }),
    [`${t}Bowling`]: [...Map.groupBy(bowled, ({ bowler }) => bowler)].map(([bowler, own]) => ({
      ...nameOf(bowler),
      balls: own.length,
      maidens: maidensOf(own),
      runs: sum(own),
      wickets: own.filter(isWicket).length,
    })),
  };
}

function batters(balls: readonly Ball[]) {
  // Takes both ends, so a batter who has come in without facing a ball is listed with 0 runs from
  // 0 balls. The order is that of first appearance.
  const names = new Set(balls.flatMap(({ striker, nonStriker }) => [striker, nonStriker]));
  return [...names].map((name) => {
    const faced = balls.filter(({ striker }) => striker === name);
    // A wicket is put down to the striker of that ball; out stays undefined for somebody who is
    // not out.
    return { name, runs: sum(faced), balls: faced.length, out: faced.find(isWicket) };
  });
}

/**
 * Counts overs of six balls without a run, so an over still in progress does not count. Grouping
 * goes by over number alone, so the balls should be one bowler's from one innings.
 */
const maidensOf = (balls: readonly Ball[]) =>
  [...Map.groupBy(balls, ({ over }) => over).values()].filter((over) => over.length === 6 && !sum(over)).length;

/**
 * The prefix makes the keys, such as batsman1Runs or lastOutRuns, so the same figures can fill
 * several places in a panel. Runs and balls count over the whole list given.
 */
function personValues(prefix: string, name: string, balls: readonly Ball[]) {
  const faced = balls.filter(({ striker }) => striker === name);
  return {
    [`${prefix}Name`]: name,
    [`${prefix}Runs`]: sum(faced),
    [`${prefix}Balls`]: faced.length,
    [`${prefix}Fours`]: faced.filter(({ runs }) => runs === 4).length,
    [`${prefix}Sixers`]: faced.filter(({ runs }) => runs === 6).length,
    [`${prefix}ProfileImange`]: name,
  };
}

/** What the two batters have made together since the last wicket. */
function partnershipOf(innings: readonly Ball[], atCrease?: Ball) {
  // With the last wicket at index 7 of ten balls, the partnership is the two balls from index 8.
  // With no wicket the search gives -1, and the slice starts at 0 with the whole innings.
  const balls = innings.slice(innings.findLastIndex(isWicket) + 1);
  const person = (number: number, name: string) => {
    const faced = balls.filter(({ striker }) => striker === name);
    return {
      [`partnershipBatsman${String(number)}Name`]: name,
      [`partnershipBatsman${String(number)}ProfilePic`]: name,
      [`partnershipBatsman${String(number)}ContributionRuns`]: sum(faced),
      [`partnershipBatsman${String(number)}ContributionBalls`]: faced.length,
    };
  };
  return {
    ...person(1, atCrease?.striker ?? ""),
    ...person(2, atCrease?.nonStriker ?? ""),
    partnershipTotalRuns: sum(balls),
    partnershipTotalBalls: balls.length,
  };
}

/**
 * Fixed and not touched by the match. Two points for a win and one for no result: 4 wins and 1
 * without result give 9. The rows are in order of points.
 */
const standings = [
  { teamName: "Northern Lights", matches: 6, won: 5, lost: 1, noResult: 0, points: 10, netRunRate: "+1.204" },
  { teamName: "Harbour City", matches: 6, won: 4, lost: 1, noResult: 1, points: 9, netRunRate: "+0.871" },
  { teamName: "Old Mill", matches: 6, won: 2, lost: 4, noResult: 0, points: 4, netRunRate: "-0.316" },
  { teamName: "Lakeside", matches: 6, won: 0, lost: 5, noResult: 1, points: 1, netRunRate: "-1.640" },
];

function chartsOf(balls: readonly Ball[]): MatchChartData {
  // Balls are split by innings before they are grouped by over, so equal over numbers of the two
  // sides stay apart. An innings that has not begun gives an empty list.
  const overs = ([0, 1] as const).map((number) => {
    const innings = balls.filter((ball) => ball.innings === number);
    return [...Map.groupBy(innings, ({ over }) => over).values()];
  });
  const [one = [], two = []] = overs;
  const all = [one.flat(), two.flat()] as const;
  // Makes nine rows with one place per over. Row 0 holds the first wicket of each over, row 1 the
  // second and so on; an over with two wickets fills rows 0 and 1 and has null in the rest. The
  // nulls keep each dot in line with its over.
  const dots = (team: Ball[][], of: (ball: Ball, over: Ball[], index: number) => unknown) =>
    Array.from({ length: 9 }, (_, index) =>
      team.map((over) => {
        const wicket = over.filter(isWicket)[index];
        return wicket ? of(wicket, over, index) : null;
      }),
    );
  // Puts the dots above the bar of the over: after 8 runs, the first wicket is at 9 and the second
  // at 11, so they do not cover each other.
  const height = (_: Ball, over: Ball[], index: number) => sum(over) + 1 + index * 2;
  const label = ({ striker, bowler }: Ball) => `${striker} b ${bowler}`;
  // The runs add up from over to over while the wickets are those of the single over: overs of 5,
  // 8 and 3 runs give 5, 13 and 16.
  const wormOf = (team: Ball[][]) =>
    team.map((over, index) => ({
      totalRuns: sum(team.slice(0, index + 1).flat()),
      wickets: over.filter(isWicket).length,
      wicketsData: over.filter(isWicket).map(label),
    }));
  // The axis covers all six overs from the start, while the lists of runs grow by an entry for
  // each over begun.
  return {
    team1Name: teams[0].name,
    team2Name: teams[1].name,
    team1TotalRuns: sum(all[0]),
    team2TotalRuns: sum(all[1]),
    team1TotalWickets: all[0].filter(isWicket).length,
    team2TotalWickets: all[1].filter(isWicket).length,
    oversChartData: Array.from({ length: oversOfInnings }, (_, over) => over + 1),
    team1RunsChartData: one.map(sum),
    team2RunsChartData: two.map(sum),
    team1WicketRunsData: dots(one, height),
    team2WicketRunsData: dots(two, height),
    team1WicketTPData: dots(one, label),
    team2WicketTPData: dots(two, label),
    barChartStepSizeY: 5,
    overs: oversOfInnings,
    overAndWorm: { team1: wormOf(one), team2: wormOf(two) },
  };
}
