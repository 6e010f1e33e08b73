/*
 * Checks the plain functions behind the media fields, without any Angular setup: which files a
 * slot takes, which part of a video can be shown, and how typed or stepped digits change a time.
 */
import { describe, expect, it } from "vitest";
import { clipOf, clipProblem } from "../../../protocol/question-clip.ts";
import { fileProblem, slotRules } from "./media-rules.ts";
import { stepped, typed } from "./time-digits.ts";

describe("a chosen file", () => {
  const type = /^Please select (images|video) type/;
  // An empty pattern means that the file is accepted. Name and type must both fit: a .png sent as
  // image/gif is refused, and so is an image/png without an ending. The sizes sit on both sides of
  // the limit, so 5,000,499 bytes pass and 5,000,500 don't.
  it.each<[keyof typeof slotRules, string, string, number, RegExp]>([
    ["questionText", "PHOTO.PNG", "image/png", 5_000_499, /^$/],
    ["questionText", "photo.png", "image/png", 5_000_500, /^Image size should not be above 5 MB.$/],
    ["optionD", "drawing.svg", "image/svg+xml", 100, /^$/],
    ["optionA", "photo.png", "image/gif", 100, type],
    ["optionB", "photo", "image/png", 100, type],
    ["optionB", "notes.txt", "text/plain", 100, type],
    ["questionTextVideo", "film.mp4", "video/mp4", 10_000_499, /^$/],
    ["questionTextVideo", "film.mp4", "video/mp4", 10_000_500, /^Video size should not be above 10 MB.$/],
    ["questionTextVideo", "film.mp4", "video/quicktime", 100, type],
  ])("for %s: %s of %s, %i bytes", (slot, name, type, size, problem) => {
    expect(fileProblem(slotRules[slot], { name, type, size })).toMatch(problem);
  });
});

// Exactly 60 seconds pass and 61 don't. In the last row both times lie past the end, and the wrong
// order is what gets reported.
it.each([
  ["00:00:10", "00:01:10", ""],
  ["00:00:10", "00:00:10", ""],
  ["00:00:10", "00:01:11", "maximum 1 minute"],
  ["00:01:00", "00:02:01", "Your video length is less"],
  ["00:00:30", "00:00:20", "Start time that is less"],
  ["00:03:30", "00:03:20", "Start time that is less"],
])("of two minutes %s to %s can be shown, or not: %s", (start, end, problem) => {
  expect(clipProblem(start, end, 120)).toContain(problem);
  // Every string contains the empty one, so the line above proves nothing for the accepted rows.
  if (!problem) expect(clipProblem(start, end, 120)).toBe("");
});

it("shows the first minute where nothing was chosen", () => {
  expect(clipOf({}, 120)).toEqual({ from: 0, to: 60 });
  // The end at 25 seconds is cut to the video's 20.
  expect(clipOf({ startTimeDuration: "00:00:10", endTimeDuration: "00:00:25" }, 20)).toEqual({ from: 10, to: 20 });
});

it("takes the digits of a time in their places", () => {
  // Types one digit after another from where the caret was left. Once a digit is refused, the
  // result stays null.
  const type = (time: string, caret: number, digits: string) =>
    [...digits].reduce<{ text: string; caret: number } | null>(
      (state, digit) => state && typed(state.text, state.caret, digit),
      { text: time, caret },
    );
  expect(type("", 0, "000130")).toMatchObject({ text: "00:01:30" });
  // A 2 before the 9 would make 29 hours, so the second digit becomes 0.
  expect(type("19:00:00", 0, "2")).toEqual({ text: "20:00:00", caret: 1 });
  expect([type("", 0, "3"), type("", 0, "24"), type("", 3, "6"), type("", 8, "1")]).toEqual([null, null, null, null]);
  // Hours and minutes wrap around on their own: 59 minutes become 00 and the hour stays 23.
  expect([stepped("23:59:00", 0, 1), stepped("23:59:00", 1, 1), stepped("23:59:00", 2, -1)]).toEqual([
    "00:59:00",
    "23:00:00",
    "23:59:00",
  ]);
});
