/*
 * Checks how a map of results becomes shares, counts and lists of names. Its keys are an id, a
 * plus sign and a name, and its values are the letters chosen.
 */
import { expect, it } from "vitest";
import type { PollResults } from "../../protocol/room/polls.ts";
import {
  participantsOf,
  pollOptionCount,
  pollOptionCountWidth,
  pollOptionPlayer,
  unvotedpollPlayerCount,
} from "./poll-results.ts";

const peers = ["Ann", "Bob", "Cy"].map((displayName) => ({ id: displayName.toLowerCase(), displayName }));

// With eight votes and one for A, the share is 12.5%, which rounds to 13%. Without votes it is 0%,
// not NaN.
it.each([
  [{}, "0%", "0 votes (0%)"],
  [{ "a+A": "A", "b+B": "B", "c+C": "B" }, "33%", "1 vote (33%)"],
  [{ ...Object.fromEntries([..."1234567"].map((id) => [`${id}+`, "B"])), "8+": "A" }, "13%", "1 vote (13%)"],
  [{ "a+A": "A", "b+B": "A" }, "100%", "2 votes (100%)"],
] as [PollResults, string, string][])("counts %j", (results, width, count) => {
  expect([pollOptionCountWidth(results, "A"), pollOptionCount(results, "A")]).toEqual([width, count]);
});

it("names voters, me first, whatever signs their names have", () => {
  // Only the first plus sign ends the id, so the one inside "Ann + Co" stays in the name.
  const results: PollResults = { "ann+Ann + Co": "A", "bob+Bob": "B", "me+Me": "A" };
  expect(pollOptionPlayer(results, "A", "me")).toBe("You, Ann + Co");
  expect(pollOptionPlayer(results, "C", "me")).toBe("");
  expect(unvotedpollPlayerCount(results, peers, true)).toBe("Cy");
  expect(unvotedpollPlayerCount({ "ann+Ann": "A" }, peers, false)).toBe("You, Bob, Cy");
});

it("counts those who left after their vote among the participants", () => {
  expect(participantsOf({ "gone+Dee": "A", "ann+Ann": "B" }, ["ann", "bob"])).toBe(3);
});
