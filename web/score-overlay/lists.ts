/*
 * Builds the panels that are tables or lists: batting, bowling, squads and the points table. The
 * first three are called in two steps: a team's key such as "t1" gives a function that draws the
 * panel from its data. That key is the prefix of the field names in `state.values`, from which
 * rows are read through `rowsOf` and `text`, so missing or malformed fields leave blanks instead
 * of throwing. `titled` puts the heading and foot around each result.
 */
import { ballsToOvers, formulaEcon } from "./figures.ts";
import { rowsOf, text } from "./markup.ts";
import { need, oversLabel, type PanelData, rateLabel, titled } from "./panel-parts.ts";

/**
 * The optional arguments replace the labels for overs and run rate, in that order.
 */
export const totals = (from: PanelData, team: string, ...[overs, rate]: string[]) => {
  const { of } = from;
  const figure = (label: string, value: string) => `<span>${label} <b>${value}</b></span>`;
  return `<p class="totals">${figure(overs ?? oversLabel(from), of(`${team}Overs`))}${figure(rate ?? rateLabel(from), of(`${team}RR`))}${figure("Extras", of(`${team}Extras`))}${figure("Total", `${of(`${team}Total`)}/${of(`${team}Wickets`)}`)}</p>`;
};

const fullName = ({ firstName, lastName }: Record<string, unknown>) => `${text(firstName)} ${text(lastName)}`;
/**
 * A value of 0 counts as having batted; only null and undefined don't.
 */
export const hasBatted = ({ isOut }: Record<string, unknown>) => isOut !== undefined && isOut !== null;
export const countsBalls = ({ state }: PanelData) => String(state.values["oversOrBalls"]).trim() === "BALLS";

export const batting = (team: string) => (from: PanelData) => {
  const rows = rowsOf(from.state.values[`${team}Batting`]).map((row) => {
    // Both fields must agree before the row is marked as still batting.
    const isIn = String(row["isOut"]) === "0" && row["outStringNoLink"] === "not out";
    // For those who haven't batted the list is empty, so the three cells below fall back to
    // blanks.
    const told = hasBatted(row) ? [row["outStringNoLink"], row["runsScored"], row["ballsFaced"]] : [];
    const [how, runs, balls] = told.map(text);
    return `<tr class="${isIn ? "in" : ""}"><td>${fullName(row)}</td><td class="how">${how ?? ""}</td><td class="figure">${runs ?? ""}</td><td class="small">${balls ?? ""}</td></tr>`;
  });
  const foot = team === "t1" ? from.of("result") : need(from);
  return titled(from, from.of(`${team}Name`), `<table>${rows.join("")}</table>${totals(from, team)}`, foot);
};

/** `bowlers` is the team that bowled, `faced` the one that batted against it. */
export const bowling = (bowlers: string, faced: string) => (from: PanelData) => {
  const isInBalls = countsBalls(from);
  const rows = rowsOf(from.state.values[`${bowlers}Bowling`]).map((row) => {
    const balls = Number(row["balls"]);
    const figures = [
      isInBalls ? String(balls) : ballsToOvers(balls),
      ...["maidens", "runs", "wickets"].map((name) => text(row[name])),
      formulaEcon(Number(row["runs"]), balls),
    ];
    return `<tr><td>${fullName(row)}</td>${figures.map((figure) => `<td class="figure">${figure}</td>`).join("")}</tr>`;
  });
  const heads = [isInBalls ? "B" : "O", "M", "R", "W", "E"].map((head) => `<th>${head}</th>`).join("");
  // The number is the position in the object, where integer keys come in ascending order and
  // others as they were added.
  const fallen = Object.values((from.state.values["partnerShip"] ?? {}) as object).map(
    (wicket, index) => `<span><b>${String(index + 1)}</b>${text(wicket)}</span>`,
  );
  // The totals are those of the side that batted, as they belong to the runs conceded here.
  return titled(
    from,
    from.of(`${bowlers}Name`),
    `<table><tr><th></th>${heads}</tr>${rows.join("")}</table>
     <div class="fallen"><h2>Fall Of Wickets</h2>${fallen.join("")}</div>${totals(from, faced)}`,
    bowlers === "t1" ? need(from) : "",
  );
};

export const squad = (team: string) => (from: PanelData) => {
  const { state, pictures, of } = from;
  // Names and faces are parallel lists, joined by index.
  const [players, faces] = [`${team}Players`, `${team}PlayerPics`].map((name) => state.values[name]);
  const boxes = (Array.isArray(players) ? players : []).map(
    (name, index) => `<li>${pictures.show(Array.isArray(faces) ? faces[index] : "", "face")}<p>${text(name)}</p></li>`,
  );
  return titled(from, of(`${team}Name`), `<ul class="squad">${boxes.join("")}</ul>`, of("toss"));
};

const columns = ["teamName", "matches", "won", "lost", "noResult", "points", "netRunRate"];

export function pointsTable(from: PanelData) {
  const { values } = from.state;
  const standing = (team: Record<string, unknown>, index: number) =>
    `<tr><td class="figure">${String(index + 1)}</td>${columns.map((name, column) => `<td class="${column ? "figure" : ""}">${text(team[name])}</td>`).join("")}</tr>`;
  const groups = rowsOf(values["groups"]);
  // A single group is drawn as a plain table from `teams`, without a group heading.
  const rows =
    groups.length > 1
      ? groups.flatMap((group) => {
          // Each entry wraps its team in a `team` field. Passing it through `rowsOf` again turns
          // anything but an object into an empty row.
          const teams = rowsOf(group["teams"]).flatMap(({ team }) => rowsOf([team]));
          return [
            `<tr><th colspan="8">${text(group["groupName"])}</th></tr>`,
            ...(teams.length > 1 ? teams.map(standing) : []),
          ];
        })
      : rowsOf(values["teams"]).map(standing);
  const heads = ["#", "Team Name", "MAT", "WON", "LOST", "N/R", "PTS", "NET RR"].map((head) => `<th>${head}</th>`);
  return titled(from, "Points Table", `<table class="points"><tr>${heads.join("")}</tr>${rows.join("")}</table>`);
}
