/*
 * Checks the reasons for which a name, link or file is refused, and the id that a new song gets.
 */
import { expect, it } from "vitest";
import type { Song } from "../../../protocol/room/songs.ts";
import { fileProblem, linkProblem, nameProblem, nextIdIn } from "./song-check.ts";

const rain: Song = { id: 1, name: "Rain", type: "YT", src: "", file: "https://youtu.be/aaa" };
const film: Song = { id: 4, name: "Trip.mp4", type: "LOCAL", src: "", file: null };
const songs = [rain, film];

it.each([
  ["  ", "karaoke song name"],
  ["Rain https://x.example", "correct song name"],
  [" Rain ", "new name"],
])("says why a song can't be called %j", (name, problem) => {
  expect(nameProblem(name, songs, "karaoke song")).toContain(problem);
});

it.each([
  [" ", "enter the youtube link"],
  ["youtu.be/bbb", "correct youtube link"],
  ["https://youtu.be/", "correct youtube link"],
  ["https://www.youtube.com/watch?v=aaa", "new link"],
])("says why %j can't be added", (link, problem) => {
  // The last link is written differently from that of `rain`, yet both lead to video aaa. Links
  // are compared by that id, not as text.
  expect(linkProblem(link, songs)).toContain(problem);
});

it("lets all else in, under an id above all others", () => {
  // `film` already has this name, but only YT songs count as taking one.
  expect(nameProblem("Trip.mp4", songs, "video")).toBeNull();
  expect(linkProblem("https://youtu.be/bbb?si=x", songs)).toBeNull();
  expect(fileProblem(new File([], "trip.mkv"))).toBeNull();
  expect(fileProblem(new File([], "trip.txt", { type: "text/plain" }))).toContain(".mp4");
  // An empty list starts at 1. Ids 1 and 4 give 5, so the gap between them isn't filled.
  expect([nextIdIn([]), nextIdIn(songs), nextIdIn([rain])]).toEqual([1, 5, 2]);
});
