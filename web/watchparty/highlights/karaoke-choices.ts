import { nightFiles, singerFile } from "../../../protocol/karaoke-night.ts";
import type { KaraokeChoice } from "../../../protocol/room/watch-party.ts";
import { folderOf } from "./files-beside.ts";

/** The parts of a karaoke night, by their names in the room. */
export const nightParts = {
  all: "All performances",
  TriviaPart1: "Trivia Part 1",
  TriviaPart2: "Trivia Part 2",
  TriviaAll: "Full Trivia",
};
export type NightPart = keyof typeof nightParts;

/** The choice of the whole night, a part or one singer. Names stand in the link as they are: escape it to load it. */
export function choiceOf(night: string, part: NightPart | "" | "player", singer = ""): KaraokeChoice {
  const [file, title] =
    part === "player" ? [singerFile(singer), singer] : part ? [nightFiles[part], nightParts[part]] : ["", "Full Event"];
  return {
    watchPartyLink: file ? folderOf(night) + file : night,
    watchpartyLinkStatus: part,
    currentTeamPlayingplayerNameStatus: singer,
    karaokeIndexCurrentValue: title,
    karaokeIndexMobileCurrentValue: title,
  };
}
