/*
 * Feeds replies through `withReply` one after another, each on top of the state before, to check
 * what is carried over and what each reply decides anew.
 */
import { expect, it } from "vitest";
import { withReply } from "./overlay-state.ts";

const reply = (view: number, values: Record<string, unknown>, isSecondInningsStarted = true) => ({
  view,
  values,
  balls: [],
  isSecondInningsStarted,
});

it("keeps what a reply doesn't name, and empties what it sends as null", () => {
  // In view 1 a batter marked "1" as out loses their name, even though the same reply sends it.
  const first = withReply(null, reply(1, { t1Name: "X", toss: "Y", batsman1Name: "Ann", batsman1IsOut: "1" }));
  expect(first.values).toMatchObject({ t1Name: "X", batsman1Name: "" });
  expect(withReply(first, reply(16, { toss: null, batsman1Name: "Ann" })).values).toMatchObject({
    t1Name: "X",
    toss: null,
    batsman1Name: "Ann",
  });
});

it("takes a silent service for the second innings, and the custom text for the end of the match", () => {
  expect(withReply(null, reply(1, {}))).toMatchObject({ isSecondInnings: true, hasEnded: false });
  expect(withReply(null, reply(1, {}, false)).isSecondInnings).toBe(false);
  // View 40 counts as the end even where the flag says otherwise.
  expect(withReply(null, reply(40, { isMatchEnded: "0" })).hasEnded).toBe(true);
});

it("lets each summary say whether runs are still needed, for all panels until the next one", () => {
  const first = withReply(null, reply(8, {}, false));
  // View 1 isn't a summary, so it keeps the earlier false although the second innings has begun.
  const bar = withReply(first, reply(1, {}, true));
  expect([first.showsNeed, bar.showsNeed, withReply(bar, reply(8, {}, true)).showsNeed]).toEqual([false, false, true]);
  expect(withReply(bar, reply(8, { isMatchEnded: "1" }, true)).showsNeed).toBe(false);
});
