/*
 * Checks the transcript builders with small hand-made lines and compares the exact text they
 * return. It covers the timing of subtitles, the headings of groups, the rounding of sizes and the
 * search for the line being spoken.
 */
import { describe, expect, it } from "vitest";
import type { TranscriptLine } from "../../protocol/bridge.ts";
import {
  buildSrtText,
  buildTextTranscript,
  buildVttText,
  formatSizeLabel,
  lastLineAtOrBefore,
} from "./transcript-formats.ts";

const line = (t: number, text: string, of: Partial<TranscriptLine> = {}): TranscriptLine => ({
  t,
  at: t,
  speaker: "Ann",
  text,
  groupId: "",
  groupName: "",
  ...of,
});

it("shows each subtitle until the next, for one to seven seconds", () => {
  // The gaps show each limit: 2.5 seconds is kept, the 17.5 seconds after the second line are cut
  // to 7, and the last line, with none after it, gets 4.
  const lines = [line(0, "a --> b <i>"), line(2500, "Two\n\nlines", { speaker: "" }), line(20_000, "End")];
  expect(buildSrtText(lines)).toBe(
    [
      "1\n00:00:00,000 --> 00:00:02,500\nAnn: a → b ‹i>\n",
      "2\n00:00:02,500 --> 00:00:09,500\nTwo lines\n",
      "3\n00:00:20,000 --> 00:00:24,000\nAnn: End\n",
    ].join("\n"),
  );
  // The lines are 300 ms apart, but the first still lasts its full second, so the two cues
  // overlap.
  expect(buildVttText([line(3_600_000, "Late"), line(3_600_300, "Later")])).toBe(
    "WEBVTT\n\n01:00:00.000 --> 01:00:01.000\nAnn: Late\n\n01:00:00.300 --> 01:00:04.300\nAnn: Later\n",
  );
});

describe("a transcript to read", () => {
  const alpha = { groupId: "a", groupName: "Alpha" };
  const written = (lines: TranscriptLine[]) => buildTextTranscript("Planning", lines).split("\r\n");

  it("is one list for one group", () => {
    const lines = [line(5000, "One", alpha), line(65_000, "Two", { speaker: "" })];
    expect(written(lines)).toEqual(["Planning", "", "[0:05] Ann: One", "[1:05] Speaker: Two", ""]);
  });

  it("has a part for each of several groups", () => {
    // Group "a" gets its heading from its fourth line, as the first has no name. The last line has
    // a name but no id, which makes it a group of its own, hence "Alpha (2)". Group "b" is never
    // named and is numbered by its place among the groups with a key.
    const lines = [
      line(0, "One", { groupId: "a" }),
      line(1, "Two", { groupId: "b" }),
      line(2, "Three"),
      line(3, "Four", alpha),
      line(4, "Five", { groupName: "Alpha" }),
    ];
    const headings = written(lines).filter((text) => text.startsWith("="));
    expect(headings).toEqual([
      "===== Alpha =====",
      "===== Group 2 =====",
      "===== No group =====",
      "===== Alpha (2) =====",
    ]);
  });
});

it("writes sizes shortly", () => {
  // Below MB no decimals are shown, so 1.5 KB rounds to 2. TB is the largest unit, so bigger sizes
  // just grow in number.
  const sizes = [0, 1023, 1536, 1.5 * 1024 ** 2, 15 * 1024 ** 2, 3 * 1024 ** 5];
  expect(sizes.map(formatSizeLabel)).toEqual(["0 B", "1023 B", "2 KB", "1.5 MB", "15 MB", "3072 TB"]);
});

it("finds the line that is spoken", () => {
  const lines = [line(1000, "One"), line(2000, "Two"), line(2000, "Three")];
  expect([999, 1000, 5000].map((time) => lastLineAtOrBefore(lines, time))).toEqual([-1, 0, 2]);
});
