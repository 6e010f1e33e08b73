/*
 * Checks which lines a group's menu offers, and in which order, by passing a plain object in place
 * of the room client. Each case names a group, its marks and what differs from the usual room.
 */
import { expect, it } from "vitest";
import { group, idOf, peer } from "../room-fixture.ts";
import { groupMenuLines } from "./group-menu-lines.ts";

const room = {
  GS_myGroupId: idOf("Mine"),
  GS_myGroupPeers: [],
  GS_groupsJoinRequestStatus: {},
  reqGrpId: "",
  Event_isLockUnlockGroupEnabled: true,
  isHostOrCoHost: false,
};
const locked = { lockStatus: true };
/**
 * Without a matching `reqGrpId` this is the state between a request and its answer, in which no
 * line is offered.
 */
const asked = { GS_groupsJoinRequestStatus: { [idOf("Other")]: true } };

it.each([
  ["mine, alone", "Mine", {}, {}, ["Lock Group"]],
  ["mine, locked, with others", "Mine", locked, { GS_myGroupPeers: [peer("Ana")] }, ["Unlock Group", "Create Group"]],
  ["another", "Other", {}, {}, ["Join Group"]],
  ["a locked one", "Other", locked, {}, ["Request to Join Group"]],
  ["one that I asked", "Other", locked, { ...asked, reqGrpId: idOf("Other") }, ["Cancel join group request"]],
  ["one whose answer is on its way", "Other", locked, asked, []],
  [
    "a locked one that is about to be unlocked",
    "Other",
    locked,
    { Event_isLockUnlockGroupEnabled: false },
    ["Request to Join Group"],
  ],
  ["another, for a host", "Other", {}, { isHostOrCoHost: true }, ["Join Group", "Make Group Anonymous"]],
])("%s", (_, name, marks, state, labels) => {
  const lines = groupMenuLines(group(name, [], marks), { ...room, ...state });
  expect(lines.map(({ label }) => label)).toEqual(labels);
});
