/*
 * Turns the score state into the markup of one panel, chosen by the number in `state.view`.
 * overlay.ts looks that number up in `panels`, calls the function with new `PanelData`, and
 * replaces the screen's markup where the string differs. The functions keep nothing between draws.
 * A picture may be empty at first: asking for it starts its load, and the end of that load causes
 * another draw. Texts of the service enter the markup here through `of` or `text`, while titles
 * and labels are written in as they stand.
 */
import { overByOver, worm } from "./charts.ts";
import { formulaEconOV, formulaSR } from "./figures.ts";
import { batting, bowling, pointsTable, squad } from "./lists.ts";
import { text } from "./markup.ts";
import { need, oversLabel, panel, type PanelData, poweredBy, rateLabel, titled } from "./panel-parts.ts";
import { summary } from "./summary.ts";

/**
 * A missing logo still gives its empty element, so the band holds two in either case.
 */
const logos = ({ state, pictures }: PanelData) =>
  pictures.show(state.values["firstLogo"], "logo") + pictures.show(state.values["secondLogo"], "logo");

/**
 * `team` is the start of the keys: "t2" reads t2Code, t2Total and so on. With 180, 4 and 19.2 it
 * shows 180/4 and "Overs 19.2", unless the service sends another word for overs.
 */
const teamLine = ({ of }: PanelData, team: string) =>
  `<b>${of(`${team}Code`)} ${of(`${team}Total`)}/${of(`${team}Wickets`)}</b> <small>${of("oversOrBalls", "Overs")} ${of(`${team}Overs`)}</small>`;

/** The score, along the lower edge of the picture. */
function scoreBar(from: PanelData) {
  const { state, of } = from;
  // Once the second innings has ended, the result stands between the teams, the later one first,
  // and nothing of the running play is read.
  if (state.isSecondInnings && state.hasEnded)
    return (
      bar(from, `<p class="end">${teamLine(from, "t2")}<strong>${of("result")}</strong>${teamLine(from, "t1")}</p>`) +
      poweredBy(from, "Powered By :")
    );
  const batter = (number: string, isStriker: boolean) =>
    `<p class="${isStriker ? "striker" : ""}"><span>${of(`batsman${number}Name`)}</span> <b>${of(`batsman${number}Runs`)}</b> <small>${of(`batsman${number}Balls`)}</small></p>`;
  // A ball counts as out by its last character, so "W" and "1W" are both marked.
  const balls = state.balls.map((ball) => `<i class="${ball.endsWith("W") ? "out" : ""}">${text(ball)}</i>`).join("");
  const runRate = of("runrate").replace("--.--", "0.00");
  const messages = `<span>${of("showScoreMsgForOpositTeam")}</span><span>${need(from)}</span>`;
  // The messages come as two spans even when both are empty, so `bar` still draws the strip.
  // Before the second innings, and without messages, the strip names the teams instead.
  const strip =
    state.isSecondInnings || state.hasMessages
      ? messages
      : `<span>${of("t1Name")}</span><em>VS</em><span>${of("t2Name")}</span>`;
  const content = `<div class="half batters">${batter("1", true)}${batter("2", false)}</div>
     <div class="score"><p>${of(state.isSecondInnings ? "t2Code" : "t1Code")} <b>${of("tTotal")}/${of("tWickets")}</b></p>
       <p><small>${rateLabel(from)} ${runRate}</small> <small>${oversLabel(from)} ${of("overs")}</small></p></div>
     <div class="half bowler"><p class="balls">${balls}</p>
       <p><span>${of("bowlerName")}</span> <b>${of("bowlerRuns")}/${of("bowlerWickets")}</b> <small>${of("bowlerOvers")}</small></p></div>`;
  return bar(from, content, strip) + poweredBy(from, "Powered By :");
}

/**
 * An empty `strip` leaves out its whole paragraph, not only the words in it.
 */
const bar = (from: PanelData, content: string, strip = "") =>
  `<section class="bar"><div class="band">${logos(from)}</div>${content}</section>${strip && `<p class="strip">${strip}</p>`}`;

function customText(from: PanelData) {
  const content = from.of("customTextId");
  return bar(
    from,
    from.state.isSecondInnings
      ? `<p class="end"><strong>${content}</strong></p>`
      : `<div class="score"><p>${content}</p></div>`,
  );
}

/**
 * `picture` and `name` are keys, looked up in the state's values. `score`, `note` and `figures`
 * are finished markup that goes in unchanged, so whoever fills a card must have put service texts
 * through `of` first.
 */
interface Card {
  picture: string;
  name: string;
  score?: string;
  note?: string;
  /**
   * Leaves out the credit for the figures' source.
   */
  isUnsigned?: boolean;
  figures: readonly (readonly [label: string, value: string])[];
}

function playerCard(from: PanelData, { picture, name, score = "", note = "", isUnsigned = false, figures }: Card) {
  const { state, pictures, of } = from;
  return `<section class="player">${pictures.show(state.values[picture], "face")}
    <div><h1>${of(name)} ${score && `<b>${score}</b>`}</h1>${note && `<p>${note}</p>`}
    <dl>${figures.map(([label, value]) => `<div><dt>${label}</dt><dd>${value}</dd></div>`).join("")}</dl></div>${isUnsigned ? "" : poweredBy(from)}</section>`;
}

/**
 * `sixes` and `picture` are whole keys, as theirs can't be built from `prefix`: for "lastOut" the
 * sixes are under "lastOUtSixers". Keys must stay exactly as spelled here, or the value is not
 * found.
 */
function innings(from: PanelData, prefix: string, sixes: string, picture: string, mark = "", note = "") {
  const { state, of } = from;
  // These are keys, not values, since each is read twice: as markup for the score, such as 45
  // (30), and as a number for the strike rate. A missing value reaches `formulaSR` as NaN.
  const [runs, balls] = [`${prefix}Runs`, `${prefix}Balls`];
  return playerCard(from, {
    picture,
    name: `${prefix}Name`,
    score: `${of(runs)} (${of(balls)})${mark}`,
    note,
    figures: [
      ["Fours", of(`${prefix}Fours`)],
      ["Sixes", of(sixes)],
      ["S/R", formulaSR(Number(state.values[runs]), Number(state.values[balls]))],
    ],
  });
}

const batterCard = (number: string) => (from: PanelData) =>
  innings(from, `batsman${number}`, `batsman${number}Sixers`, `batsman${number}ProfileImange`, "*");

function bowlerCard(from: PanelData) {
  const { state, of } = from;
  return playerCard(from, {
    picture: "bowlerProfileImange",
    isUnsigned: true,
    name: "bowlerName",
    figures: [
      [oversLabel(from), of("bowlerOvers")],
      ["Maidens", of("bowlerMaidens")],
      ["Runs", of("bowlerRuns")],
      ["Wickets", of("bowlerWickets")],
      [
        state.countsBalls ? "RPB" : "Economy",
        formulaEconOV(Number(state.values["bowlerRuns"]), String(state.values["bowlerOvers"])),
      ],
    ],
  });
}

/**
 * Makes a panel from pairs of label and key. The keys become values only when the panel is drawn,
 * so one such function serves each later state. "Matches" comes first in all of them.
 */
const career =
  (...last: (readonly [label: string, value: string])[]) =>
  (from: PanelData) =>
    playerCard(from, {
      picture: "careerProfileImage",
      name: "careerPlayerName",
      figures: [
        ["Matches", from.of("totalCareerMatches")],
        ...last.map(([label, value]) => [label, from.of(value)] as const),
      ],
    });
const battingCareer = career(["Runs", "totalCareerRuns"], ["SR", "batingCareerStrikeRate"]);
const bowlingCareer = career(["Wickets", "totalCareerWickets"], ["Economy", "bowlingCareerEconomy"]);

/**
 * `message` goes in as markup, so it should be a fixed text like those in `panels`. The title
 * falls back with `||`, because `of` gives a string and not null for a missing series name.
 */
const breakScreen = (message: string) => (from: PanelData) => {
  const { state, pictures, of } = from;
  return titled(
    from,
    of("seriesName") || of("tournamentName"),
    `<p class="teams">${pictures.show(state.values["t1Logo"], "logo")}<em>VS</em>${pictures.show(state.values["t2Logo"], "logo")}</p><h2>${message}</h2>`,
    of("toss"),
    "break",
  );
};

function partnership(from: PanelData) {
  const { state, pictures, of } = from;
  // May be missing between partnerships or before the first reply with one; the optional reads
  // below then give empty pictures and leave the rest to `text`.
  const map = state.values["currentPartnershipMap"] as Record<string, unknown> | null | undefined;
  const own = (name: string) => text(map?.[`partnership${name}`]);
  // Takes from two sources: the bold figures are the batter's own, from the state's values, and
  // the contribution is from the partnership's map. Both use the same number, so batter 1 must be
  // the same person in each.
  const person = (number: string) =>
    `<div>${pictures.show(map?.[`partnershipBatsman${number}ProfilePic`], "face")}<p>${own(`Batsman${number}Name`)}</p>
      <b>${of(`batsman${number}Runs`)} (${of(`batsman${number}Balls`)})</b>
      <small>Contribution ${own(`Batsman${number}ContributionRuns`)} (${own(`Batsman${number}ContributionBalls`)})</small></div>`;
  return panel(
    `Partnership <b>${own("TotalRuns")} (${own("TotalBalls")})</b>`,
    `<div class="pair">${person("1")}${person("2")}</div>`,
    "",
    "low",
  );
}

/**
 * `draw` may be any function with the signature of `worm`. The charts come in a request after the
 * score's, so until then the panel has its title but an empty body and no foot.
 */
function chart(title: string, draw: typeof worm) {
  return (from: PanelData) => {
    const { charts } = from.state;
    const team = (name: string, runs: number, wickets: number) =>
      `<span>${text(name)} (${String(runs)}/${String(wickets)})</span>`;
    return titled(
      from,
      title,
      `<div class="chart">${charts ? draw(charts) : ""}</div>`,
      charts
        ? team(charts.team1Name, charts.team1TotalRuns, charts.team1TotalWickets) +
            team(charts.team2Name, charts.team2TotalRuns, charts.team2TotalWickets)
        : "",
      "charted",
    );
  };
}

/** Panels by the service's number for them. For any other number the picture stays empty. */
export const panels: Partial<Record<number, (from: PanelData) => string>> = {
  1: scoreBar,
  2: batting("t1"),
  3: bowling("t2", "t1"),
  4: batting("t2"),
  5: bowling("t1", "t2"),
  6: squad("t1"),
  7: squad("t2"),
  8: summary,
  13: breakScreen("We will be starting soon"),
  14: breakScreen("Innings break"),
  15: breakScreen("Drinks break"),
  16: batterCard("1"),
  17: batterCard("2"),
  18: bowlerCard,
  // Needs a function of its own, as the note is read from the state at each draw. It has no "*",
  // unlike the batters who are in.
  19: (from) => innings(from, "lastOut", "lastOUtSixers", "lastOutProfileImange", "", from.of("lastOutString")),
  20: pointsTable,
  21: chart("Over By Over Chart", overByOver),
  22: chart("Worm Chart", worm),
  23: partnership,
  24: battingCareer,
  25: battingCareer,
  26: bowlingCareer,
  27: battingCareer,
  28: breakScreen("Rain delay"),
  29: (from) =>
    playerCard(from, { picture: "momImagePath", name: "manOfTheMatch", note: "Player of The Match", figures: [] }),
  32: batting("t1"),
  33: bowling("t2", "t1"),
  34: batting("t2"),
  35: bowling("t1", "t2"),
  36: bowlingCareer,
  37: bowlingCareer,
  38: bowlingCareer,
  39: bowlingCareer,
  40: customText,
};
/**
 * Tells overlay.ts to ask for the chart data after the score. It must name the same numbers as the
 * `chart` entries above: a chart under another number would be drawn without its data being
 * requested.
 */
export const showsChart = (view: number) => view === 21 || view === 22;
