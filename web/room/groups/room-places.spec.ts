import { expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { group, roomWith } from "../room-fixture.ts";
import { groupsInGrid, peopleBeforeStage, peopleOnStage } from "./room-places.ts";

const stage = group("Stage", ["Ana"], { isPanelGroup: true });
const seats = [group("One", ["me"]), group("Two", ["Bo", "Cy"])];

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
