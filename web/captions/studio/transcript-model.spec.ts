/*
 * Checks search, mentions, the transcript model and the insights on small made-up conversations.
 * The model tests repeat one cycle: set a search, filter or option on the model, call update(),
 * then read rows, labels and counters. The order matters, because a new search text or filter
 * reaches the rows only with the next update, whereas stepMatch() acts at once on what the last
 * search found.
 */
import { expect, it } from "vitest";
import type { CaptionEntry } from "../caption-lines.ts";
import { insightsOf } from "./transcript-insights.ts";
import { segments, TranscriptModel } from "./transcript-model.ts";
import { findSearchMatches, isMention } from "./transcript-search.ts";

/**
 * The index serves as the id and, where no seconds are given, as the time too, so such lines are
 * one second apart.
 */
const lines = (...said: [peerName: string, message: string, seconds?: number][]): CaptionEntry[] =>
  said.map(([peerName, message, seconds], index) => ({
    id: String(index),
    peerId: peerName,
    peerName,
    message,
    time: (seconds ?? index) * 1000,
    group_id: null,
    isFinal: true,
  }));
const rowsOf = (model: TranscriptModel) => model.batches.flat();

it.each([
  ["  ", []],
  ["a.b", ["a.b"]],
  ["new  LINE", ["new\nline"]],
  ["a", ["a", "a"]],
])("finds %j", (query, found) => {
  // The dot is taken literally, so "a.b" doesn't find "axb", and any run of white space in the
  // query matches any other, here two spaces and a line break.
  const texts = ["a.b axb", "One new\nline"];
  expect(findSearchMatches(texts, query).map(({ entry, start, end }) => texts[entry]?.slice(start, end))).toEqual(
    found,
  );
});

it.each([
  ["Is hanna berg here?", "Hanna Berg", true],
  ["Hanna, look", "Hanna Berg", true],
  ["Hannah, look", "Hanna Berg", false],
  ["Al, look", "Al Berg", false],
  ["Portugal", "Al", true],
  ["Hello", "", false],
])("%j names %j: %j", (text, name, expected) => {
  // "Portugal" names "Al" because a whole name counts even inside a word. A first name alone must
  // be a separate word of at least three letters, which rules out "Hannah" for Hanna and "Al" for
  // Al Berg.
  expect(isMention(text, name)).toBe(expected);
});

it("marks what is found, steps through it in a circle, and hides nothing", () => {
  const model = new TranscriptModel();
  // Tags are stripped before the search, so the rows have 1, 0 and 2 hits and the running counts
  // are 1, 1 and 3.
  const said = lines(["Ana", "One <b>plan</b>"], ["Bo", "No"], ["Ana", "Plan, plan"]);
  model.searchText = "plan";
  const update = () => model.update(said, "1", "", false);
  update();
  expect([model.currentMatchLabel, model.rowCount, model.scrollToRow]).toEqual(["1 / 3", 3, 0]);
  // From the first hit this wraps to (0 - 1 + 3) % 3 = 2, and the first running count above 2
  // belongs to row 2.
  model.stepMatch(-1);
  update();
  expect([model.currentMatchLabel, model.scrollToRow]).toEqual(["3 / 3", 2]);
  const [, , last] = rowsOf(model);
  expect(last && segments(last, model.found())).toEqual([
    { text: "Plan", hit: true, current: false },
    { text: ", ", hit: false, current: false },
    { text: "plan", hit: true, current: true },
  ]);
  model.stepMatch(1);
  update();
  expect(model.currentMatchLabel).toBe("1 / 3");
  model.searchText = "nothing of it";
  update();
  expect([model.currentMatchLabel, model.rowCount]).toEqual(["No results", 3]);
});

it("shows the lines of those who were chosen, and of them those that name me", () => {
  const model = new TranscriptModel();
  const said = lines(["Ana", "Hi Bo"], ["Bo", "I am Bo"], ["Cy", "Bo!"], ["Ana", "So"]);
  const update = () => model.update(said, "1", "Bo", false);
  model.toggleSpeaker("Ana");
  update();
  expect(rowsOf(model).map(({ text }) => text)).toEqual(["Hi Bo", "So"]);
  model.onlyMentions = true;
  update();
  expect(rowsOf(model).map(({ text }) => text)).toEqual(["Hi Bo"]);
  expect([model.mentionCount, model.totalLines]).toEqual([2, 4]);
});

it("puts lines of one speaker under one head until they pause", () => {
  const model = new TranscriptModel();
  model.groupLines = true;
  // The pauses are 90, 91 and 1 seconds. Exactly 90 still belongs together, 91 starts a new head,
  // and Bo gets one as another speaker.
  model.update(lines(["Ana", "a", 0], ["Ana", "b", 90], ["Ana", "c", 181], ["Bo", "d", 182]), "1", "", false);
  expect(rowsOf(model).map(({ head }) => head)).toEqual([true, false, true, true]);
});

it("follows the talk, or counts what comes while something else is read", () => {
  const model = new TranscriptModel();
  const said = lines(["Ana", "One"], ["Ana", "Two"]);
  const say = (...more: CaptionEntry[]) => {
    said.push(...more);
    // The model sets this flag but doesn't clear it, so it is reset before each update to show
    // what that update did.
    model.needsScroll = false;
    model.update(said, String(said.length), "", true);
    return [model.needsScroll, model.newLines];
  };
  expect(say()).toEqual([true, 0]);
  const [first] = model.batches;
  model.following = false;
  expect(say(...lines(["Bo", "Three"], ["Bo", "Four"]))).toEqual([false, 2]);
  expect(model.batches[0]?.slice(0, 2)).toEqual(first);
  // Choosing Bo and clearing the filter takes the rows from 4 to 2 and back to 4. Growth under a
  // changed filter isn't news, so newLines stays at 2.
  model.toggleSpeaker("Bo");
  say();
  model.clearFilters();
  expect(say()).toEqual([false, 2]);
  model.jumpToLive();
  expect(say(...lines(["Bo", "Five"]))).toEqual([true, 0]);
});

it("counts who says how much, and which words come back", () => {
  const insights = insightsOf(
    lines(["Ana", "Don't move the launch", 0], ["Bo", "The LAUNCH is ok", 45], ["", "don't", 45]),
  );
  // The words are 4 + 4 + 1 = 9 in 45 seconds, which makes 9 / 0.75 = 12 a minute.
  expect(insights).toMatchObject({ lines: 3, words: 9, durationMs: 45_000, wordsPerMinute: 12 });
  expect(insights?.topTerms).toEqual([
    { term: "don't", count: 2 },
    { term: "launch", count: 2 },
  ]);
  expect(insights?.speakers.map(({ name, words }) => [name, words])).toEqual([
    ["Ana", 4],
    ["Bo", 4],
    ["Unknown", 1],
  ]);
  expect(insightsOf([])).toBeNull();
});
