/*
 * Checks how a room's mode, its group switch and its list of groups decide what the grid draws,
 * who is on or before the stage, whether walking is offered and which groups can be joined. The
 * cases fill a room from the fixture and call updateGroupsDetails after assigning GS_Groups,
 * before they ask the functions under test.
 */
import { expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { group, peer, roomWith } from "../room-fixture.ts";
import { groupsInGrid, groupsToJoin, mayWalk, peopleBeforeStage, peopleOnStage } from "./room-places.ts";

const stage = group("Stage", ["Ana"], { isPanelGroup: true });
const seats = [group("One", ["me"]), group("Two", ["Bo", "Cy"])];

// Both of the last two cases have the switch off and two groups off the stage. For a conference
// areInGroups then ignores the number of groups, so the seats are merged; for a normal meeting 2 >
// 1 keeps them apart.
it.each([
  ["a conference with groups", EventKind.Conference, true, [["me"], ["Bo", "Cy"]]],
  ["a conference without groups: one crowd", EventKind.Conference, false, [["me", "Bo", "Cy"]]],
  ["a meeting whose groups are about to be merged", EventKind.Normal, false, [["me"], ["Bo", "Cy"]]],
])("%s", async (_, mode, isEnabled, members) => {
  const { room } = roomWith("Ana", "Bo", "Cy");
  room.Event_mode = mode;
  room.Event_isBreakoutRoomEnabled = isEnabled;
  room.GS_Groups = [stage, ...seats];
  room.updateGroupsDetails();
  expect(groupsInGrid(room).map(({ peers }) => peers)).toEqual(members.map((names) => group("", names).peers));
  const namesOf = (people: typeof room.PS_peers | ReturnType<typeof peopleOnStage>) =>
    people.map((person) => person?.displayName ?? "me");
  expect([namesOf(peopleOnStage(room)), namesOf(peopleBeforeStage(room))]).toEqual([["Ana"], ["Bo", "Cy", "me"]]);
});

// The second case passes areInGroups, as two groups are off the stage, so its refusal must come
// from another condition of mayWalk. The fourth has a single group, and 1 > 1 fails in areInGroups
// itself.
it.each([
  ["a meeting with groups", EventKind.Normal, true, seats, true],
  ["a meeting whose groups are about to be merged", EventKind.Normal, false, seats, false],
  ["a watch party", EventKind.WatchParty, false, seats, true],
  ["a watch party where all are together", EventKind.WatchParty, false, seats.slice(0, 1), false],
  ["a studio's audience", EventKind.Studio, true, [stage, ...seats], true],
  [
    "a studio's stage, onto which no way leads back",
    EventKind.Studio,
    true,
    [group("Stage", ["me"], { isPanelGroup: true }), ...seats.slice(1)],
    false,
  ],
])("offers to walk in %s: %s", (_, mode, isEnabled, groups, expected) => {
  const { room } = roomWith("Ana", "Bo", "Cy");
  room.Event_mode = mode;
  room.Event_isBreakoutRoomEnabled = isEnabled;
  room.GS_Groups = [...groups];
  room.updateGroupsDetails();
  expect(mayWalk(room)).toBe(expected);
});

it("leaves out a running game's host who is alone, but no team that they help", () => {
  const { room } = roomWith("Bo");
  room.PS_peers = [...room.PS_peers, peer("Hanna", { isTriviaHost: true })];
  room.Event_isBreakoutRoomEnabled = room.isTriviaRunning = true;
  const shownWith = (...groups: typeof room.GS_Groups) => {
    room.GS_Groups = groups;
    room.updateGroupsDetails();
    return groupsToJoin(room).map(({ name }) => name);
  };
  // Hanna's group holds one peer while the game runs, so it is dropped. In the next list she
  // shares "Two" with Bo, and two peers are enough to keep it.
  expect(shownWith(group("One", ["me"]), group("Two", ["Bo"]), group("Host", ["Hanna"]))).toEqual(["One", "Two"]);
  expect(shownWith(group("One", ["me"]), group("Two", ["Bo", "Hanna"]))).toEqual(["One", "Two"]);
});
