import { documentOf, nightFiles, singerFile } from "../../protocol/karaoke-night.ts";
import { pieceLength, playlistOf } from "./clip-playlists.ts";

/** In seconds of the sample film, which is this night's recording. */
type Moment = readonly [from: number, until: number];

const eventName = "Friday karaoke";
const singers: Record<string, Moment> = {
  "Mia Chen": [0, 24],
  "Jonas Weber": [24, 52],
  "Priya Raman": [72, 96],
  "Tomás Herrera": [96, 120],
  "Aiko Tanaka": [140, 168],
};
const trivia: readonly [Moment, Moment] = [
  [52, 72],
  [120, 140],
];

const clip = (...moments: readonly Moment[]) =>
  playlistOf(
    moments.flatMap(([from, until]) =>
      Array.from({ length: (until - from) / pieceLength }, (_, index) => from / pieceLength + index),
    ),
  );

/** Playlists beside that of the whole night, by the names of their files. */
export const karaokeFiles: Readonly<Partial<Record<string, string>>> = {
  [nightFiles.all]: clip(...Object.values(singers)),
  [nightFiles.TriviaPart1]: clip(trivia[0]),
  [nightFiles.TriviaPart2]: clip(trivia[1]),
  [nightFiles.TriviaAll]: clip(...trivia),
  [nightFiles.scoreCard]: JSON.stringify(documentOf({ eventName, singers: Object.keys(singers) })),
  ...Object.fromEntries(Object.entries(singers).map(([name, moment]) => [singerFile(name), clip(moment)])),
};
