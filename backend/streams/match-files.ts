/*
 * Turns balls of the sample match into the score card and the highlight playlists that are asked
 * for by file name. Each call of matchFile starts afresh: clipsOf pairs every clip with its balls,
 * the one whose name fits is picked, and piecesOf maps its balls to pieces of the sample film. As
 * nothing is kept between calls, the same code serves the finished match and a live one of which
 * only the first balls have been played.
 */
import { type Clip, clipFile, type LiveMatch, scoreCardFile } from "../../protocol/match-clips.ts";
import type { ScoreCardDocument } from "../../protocol/scorecard.ts";
import { pieceLength, playlistOf } from "./clip-playlists.ts";
import { filmPieces } from "./film-maker.ts";
import { type Ball, sampleMatch, teams } from "./sample-match.ts";

/** How many pieces show each moment. */
const momentLength = 20 / pieceLength;

/** The pieces that show a ball: the sample film is the recording of the whole match. */
function piecesOf(ball: Ball) {
  // The ball's place in the match becomes its place in the film: with 72 balls and 45 pieces,
  // index 36 gives piece 22. indexOf compares by identity, so the ball has to be an object from
  // sampleMatch; a copy would count as -1.
  const place = Math.floor((sampleMatch.indexOf(ball) / sampleMatch.length) * filmPieces);
  // A moment near the end moves back to fit into the film: index 71 gives place 44, which becomes
  // 40, so pieces 40 to 44 are shown.
  const from = Math.min(place, filmPieces - momentLength);
  return Array.from({ length: momentLength }, (_, index) => from + index);
}

const isFour = ({ runs }: Ball) => runs === 4;
const isSix = ({ runs }: Ball) => runs === 6;
const isWicket = (ball: Ball) => ball.isWicket;

/** The files beside a match after these balls, made as they are asked for. */
export function matchFile(file: string, balls: readonly Ball[], live?: LiveMatch) {
  if (file === scoreCardFile(live)) return JSON.stringify(scoreCardOf(balls));
  const clip = clipsOf(balls).find(([clip]) => clipFile(clip, live) === file);
  // A clip without balls, such as the sixes of a team that hasn't batted yet, gives undefined just
  // as an unknown name does.
  return clip?.[1].length ? playlistOf(clip[1].flatMap(piecesOf)) : undefined;
}

function clipsOf(balls: readonly Ball[]) {
  const clips: [Clip, readonly Ball[]][] = [];
  for (const [index, { name: team, players }] of teams.entries()) {
    const other = teams[1 - index]?.name ?? "";
    const batted = balls.filter((ball) => ball.innings === index);
    // A team bowls while the other one bats, so the wickets it took are in the other innings.
    const bowled = balls.filter((ball) => ball.innings !== index);
    const of = { team, other, place: index + 1 };
    clips.push(
      [
        { kind: "fullhighlights", ...of },
        [...batted.filter(isFour), ...batted.filter(isSix), ...bowled.filter(isWicket)],
      ],
      [{ kind: "four", ...of }, batted.filter(isFour)],
      [{ kind: "six", ...of }, batted.filter(isSix)],
      [{ kind: "allwicket", ...of }, bowled.filter(isWicket)],
    );
    for (const player of players) {
      const faced = batted.filter(({ striker }) => striker === player);
      const [fours, sixes] = [faced.filter(isFour), faced.filter(isSix)];
      const wickets = bowled.filter(({ bowler, isWicket }) => bowler === player && isWicket);
      clips.push(
        [{ kind: "playerFour", player }, fours],
        [{ kind: "playerSix", player }, sixes],
        [{ kind: "playerRun", player }, [...fours, ...sixes]],
        [{ kind: "bowlerWicket", player }, wickets],
        [{ kind: "batsmanWicket", player }, faced.filter(isWicket)],
        ...fours.map((ball, number): [Clip, Ball[]] => [{ kind: "singleFour", player, number }, [ball]]),
        ...sixes.map((ball, number): [Clip, Ball[]] => [{ kind: "singleSix", player, number }, [ball]]),
        ...wickets.map((ball, number): [Clip, Ball[]] => [{ kind: "singleWicket", player, number }, [ball]]),
      );
    }
  }
  return clips;
}

export const sum = (balls: readonly Ball[]) => balls.reduce((total, { runs }) => total + runs, 0);

/**
 * 18 balls give 3 and 16 give 2.4: the digit after the point counts balls, not tenths.
 */
export const oversOf = (balls: number) => `${String(Math.floor(balls / 6))}${balls % 6 ? `.${String(balls % 6)}` : ""}`;

const scoreCardOf = (balls: readonly Ball[]): ScoreCardDocument =>
  Object.fromEntries(
    teams.map(({ name, players }, index) => {
      const batted = balls.filter((ball) => ball.innings === index);
      const bowled = balls.filter((ball) => ball.innings !== index);
      // Whoever stands at the other end has batted too, even without facing a ball. A batter who
      // comes in after a wicket appears with the next ball.
      const atBat = players.filter((player) =>
        batted.some(({ striker, nonStriker }) => striker === player || nonStriker === player),
      );
      const atBall = players.filter((player) => bowled.some(({ bowler }) => bowler === player));
      return [
        name,
        {
          Batsmen: atBat.map((playerName) => {
            const faced = batted.filter(({ striker }) => striker === playerName);
            return {
              playerName,
              totalruns: String(sum(faced)),
              nooffours: faced.filter(isFour).length,
              noofSiXes: faced.filter(isSix).length,
              Wickets: faced.some(isWicket),
            };
          }),
          Bowlers: atBall.map((playerName) => {
            const own = bowled.filter(({ bowler }) => bowler === playerName);
            return {
              playerName,
              Overs: oversOf(own.length),
              totalruns: String(sum(own)),
              Wickets: own.filter(isWicket).length,
            };
          }),
        },
      ];
    }),
  );
