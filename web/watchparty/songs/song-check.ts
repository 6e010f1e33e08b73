import type { Song } from "../../../protocol/room/songs.ts";
import { youTubeIdOf } from "../../../protocol/video-link.ts";

/** What a list calls its entries. In a webinar they are no songs. */
export type SongWord = "karaoke song" | "video";

/** Why this name can't join the list, or null if it can. */
export function nameProblem(name: string, songs: readonly Song[], word: SongWord) {
  if (!name.trim()) return `Please enter your ${word} name.`;
  if (/https?:\/\/\S/.test(name)) return "Please enter the correct song name.";
  const isTaken = songs.some((song) => song.type === "YT" && song.name === name.trim());
  return isTaken ? "You have already uploaded and saved with this song name. Please try with a new name." : null;
}

export function linkProblem(link: string, songs: readonly Song[]) {
  if (!link.trim()) return "Please enter the youtube link.";
  const id = youTubeIdOf(link);
  if (!id) return "Please enter the correct youtube link.";
  const isTaken = songs.some((song) => song.type === "YT" && youTubeIdOf(song.file) === id);
  return isTaken ? "You have already uploaded and saved this link. Please try with a new link." : null;
}

/** Some browsers don't know what an .mkv is. */
export const fileProblem = ({ type, name }: File) =>
  type.startsWith("video/") || /\.mkv$/i.test(name) ? null : "Please select video type -- .mp4, .webm, .mkv, .mov";

/** The next free id: one more than the highest in the list. */
export const nextIdIn = (songs: readonly Song[]) => Math.max(0, ...songs.map(({ id }) => id)) + 1;
