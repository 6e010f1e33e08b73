/*
 * Checks the plain calculations behind the trivia screens: what a countdown has left, whether the
 * panel appears and with which view, and how names and times are written. Each case hands values
 * to a function or pipe and compares the result, so no room or socket takes part. The three game
 * states below are shared by both tables about the panel.
 */
import { describe, expect, it } from "vitest";
import { TriviaRole } from "../../protocol/enumerations.ts";
import type { TriviaPhase } from "../../protocol/trivia-phase.ts";
import { tidied } from "../../protocol/trivia-question.ts";
import { countdownOf, getReadyOf } from "./countdown.ts";
import { hasPanel, panelViewOf } from "./panel/panel-view.ts";
import { TriviaMinuteSecondsPipe, TwoInitialsPipe } from "./results/display-pipes.ts";
import type { TriviaPanel } from "./panel/panel-state.ts";

const game = { isRunning: true, hasEnded: false };
const final = { isRunning: true, hasEnded: true };
const none = { isRunning: false, hasEnded: false };

// After 13,000 of 65,000 ms, 52 s are left, which is 80%. Whole seconds count, so 999 ms still
// show everything, and a time before the start counts as the start. Past the end the share goes
// below zero, while the label stays at 0:00.
it.each([
  [-300, "100%", "1:05"],
  [0, "100%", "1:05"],
  [999, "100%", "1:05"],
  [13_000, "80%", "0:52"],
  [65_000, "0%", "0:00"],
  [66_000, "-1%", "0:00"],
])("%i ms after the options appeared, of 65 s %s are left: %s", (passed, share, label) => {
  expect(countdownOf(1000, 65_000, 1000 + passed)).toMatchObject({ share, label });
});

it("fills ten tenths before the first question", () => {
  // This share grows instead: one tenth for each full second since the start at 5, and no more
  // than 100%.
  const shares = [0, 1000, 10_000, 10_999].map((passed) => getReadyOf(5, 5 + passed).share);
  expect(shares).toEqual(["0%", "10%", "100%", "100%"]);
});

describe("the panel", () => {
  // Wanting the panel is not enough for guests: they also need the playing role and a game, which
  // may have ended.
  it.each<[string, boolean, Parameters<typeof hasPanel>[0], typeof game, boolean]>([
    ["a host who prepares a game", true, { isTriviaHost: true }, none, true],
    ["a host who has closed it", false, { isTriviaHost: true }, none, false],
    ["a guest before the game", false, { isTriviaHost: false }, none, true],
    ["a player", true, { isTriviaHost: false, triviaRole: TriviaRole.TriviaPlaying }, game, true],
    ["who has stopped playing", false, { isTriviaHost: false, triviaRole: TriviaRole.TriviaNotPlaying }, game, true],
    [
      "a player with the results of a finished game",
      true,
      { isTriviaHost: false, triviaRole: TriviaRole.TriviaPlaying },
      { isRunning: false, hasEnded: true },
      true,
    ],
  ])("of %s: %s", (_who, shown, viewer, state, isWanted) => {
    expect(hasPanel(viewer, state, isWanted)).toBe(shown);
  });

  // The opened panel is a wish that the game can overrule: the leaderboard gives way to the
  // countdown in getReady, but stays open while others answer.
  it.each<[TriviaPanel, typeof game, TriviaPhase, TriviaPanel]>([
    ["questionpanel", none, "asked", "questionpanel"],
    ["starttriviapanel", none, "asked", "triviamainpanel"],
    ["leaderboard", game, "getReady", "countertimerpanel"],
    ["triviamodepanel", game, "answering", "starttriviapanel"],
    ["leaderboard", game, "answering", "leaderboard"],
    ["starttriviapanel", final, "over", "leaderboard"],
    ["showParticipantViewCorrectAnswerPanel", final, "over", "showParticipantViewCorrectAnswerPanel"],
  ])("with %s opened, in %j and %s: %s", (opened, state, phase, view) => {
    expect(panelViewOf(opened, state, phase)).toBe(view);
  });
});

it("writes names and times as the results show them", () => {
  // Minutes run on past an hour: 3,700,000 ms are 3,700 s, so 61 minutes and 40 seconds.
  const time = new TriviaMinuteSecondsPipe();
  expect([0, 95_000, 3_700_000].map((ms) => time.transform(ms))).toEqual([
    "",
    "01 minute 35 seconds",
    "61 minute 40 seconds",
  ]);
  const initials = new TwoInitialsPipe();
  // One name gives its first two letters, a list the first letter of its first two names.
  expect(["Ann", ["Ann", "Bob", "Cy"], "", null].map((name) => initials.transform(name))).toEqual(["An", "AB", "", ""]);
  expect([" which one? ", "élan", ""].map(tidied)).toEqual(["Which one?", "Élan", ""]);
});
