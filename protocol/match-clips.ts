/** The highlights of a match, by their names in the room: how their files' names begin, and what they show. */
const ofTeam = {
  fullhighlights: ["_TEAM_", "highlights"],
  four: ["_FOUR_", "fours"],
  six: ["_SIX_", "sixes"],
  allwicket: ["_WICKET_", "wickets"],
} as const;
const single = {
  singleFour: ["_FOUR_", "four"],
  singleSix: ["_SIX_", "six"],
  singleWicket: ["_WICKET_", "wicket"],
} as const;
const ofPlayer = {
  playerFour: ["_FOUR_", "all fours"],
  playerSix: ["_SIX_", "all sixes"],
  playerRun: ["_SIX_", "all runs"],
  bowlerWicket: ["_WICKET_", "all wickets"],
  batsmanWicket: ["_BATSMANWICKET_", "Wicket"],
} as const;

export type TeamHighlight = keyof typeof ofTeam;
export type SingleHighlight = keyof typeof single;
export type PlayerHighlight = SingleHighlight | keyof typeof ofPlayer;
export type HighlightKind = TeamHighlight | PlayerHighlight;

export interface TeamClip {
  kind: TeamHighlight;
  team: string;
  /** The other team. Wickets that a team took are filed under its name. */
  other: string;
  /** 1 for the side that batted first. */
  place: number;
}
export interface PlayerClip {
  kind: PlayerHighlight;
  player: string;
  /** The index of one clip, or how many there are, or true for a single one. */
  number?: number | true | undefined;
}
export type Clip = TeamClip | PlayerClip;

/** A running match, whose ids stand in its files' names. */
export interface LiveMatch {
  matchId: string;
  clubId: string;
}

const isSingle = (kind: string): kind is SingleHighlight => kind in single;
const startOf = (kind: HighlightKind) => ({ ...ofTeam, ...single, ...ofPlayer })[kind];
const which = ({ number = 0 }: PlayerClip) => Number(number) + 1;

/** The file of a clip, beside the recording or score card. Names stand in it as they are: escape them to fetch it. */
export function clipFile(clip: Clip, live?: LiveMatch) {
  const [prefix] = startOf(clip.kind);
  const ids = live ? `${live.matchId}_${live.clubId}` : "";
  if (clip.kind === "fullhighlights")
    return live ? `/${prefix}${String(clip.place)}_${ids}.m3u8` : `/${prefix}${String(clip.place)}__20.m3u8`;
  return `/${prefix}${subjectOf(clip)}__20${ids && `_${ids}`}.m3u8`;
}

function subjectOf(clip: Clip) {
  if ("team" in clip) return clip.kind === "allwicket" ? clip.other : clip.team;
  if (clip.kind === "playerRun") return `${clip.player}__FOUR_${clip.player}`;
  return isSingle(clip.kind) ? `${clip.player}__id_${String(which(clip))}` : clip.player;
}

export const scoreCardFile = (live?: LiveMatch) =>
  live ? `/_ScoreCard_${live.matchId}_${live.clubId}.m3u8` : "/_ScoreCard.m3u8";

/** A clip's title: "Amara Singh's 2nd six". */
export function clipTitle(clip: Clip) {
  const [, subject] = startOf(clip.kind);
  if ("team" in clip) return `${clip.team} team's ${subject}`;
  return `${clip.player}'s ${isSingle(clip.kind) ? `${NumberConvert(which(clip))} ` : ""}${subject}`;
}

export const wholeMatch = { title: "Both team's highlights", sentence: "Both team's highlights are playing" };

/** A clip's title as a sentence. */
export function clipSentence(clip: Clip) {
  if (clip.kind === "bowlerWicket") return `${clip.player}'s all wicket are playing`;
  return `${clipTitle(clip)} ${isSingle(clip.kind) || clip.kind === "batsmanWicket" ? "is" : "are"} playing`;
}

/** The name by which the room knows which of a player's clips plays; empty for a team's. */
export const clipKey = (clip: Clip) =>
  "team" in clip ? "" : clip.number === undefined ? clip.player : `${clip.player}_${String(clip.number)}`;

const ordinal = new Intl.PluralRules("en", { type: "ordinal" });
const suffixes: Partial<Record<Intl.LDMLPluralRule, string>> = { one: "st", two: "nd", few: "rd" };

export const NumberConvert = (number: number) => `${String(number)}${suffixes[ordinal.select(number)] ?? "th"}`;
