import { expect, it } from "vitest";
import { group, idOf } from "../room-fixture.ts";
import { getsOwnGroup } from "./admission.ts";

// Each row names only what differs from the defaults. The third and the last row differ in
// `trivia` alone, which shows that groups by themselves don't keep people out of mine.
it.each([
  { where: "in no group", mine: "", own: true },
  { where: "in an open group", mine: "Open", own: false },
  { where: "in an open group, with groups", mine: "Open", groups: true, own: false },
  { where: "in a locked group", mine: "Locked", own: true },
  { where: "on the stage", mine: "Open", stage: true, own: true },
  { where: "in an open group, while trivia runs", mine: "Open", groups: true, trivia: true, own: true },
])(
  "I am $where: who is let in gets a group of their own: $own",
  ({ mine, groups = false, stage = false, trivia = false, own }) => {
    // Both groups are there in each case, and `mine` only chooses between their ids. With `null`
    // no group is found.
    const room = {
      GS_Groups: [group("Open", []), group("Locked", [], { lockStatus: true })],
      GS_myGroupId: mine ? idOf(mine) : null,
      GS_isMeInPanelGroup: stage,
      Event_isBreakoutRoomEnabled: groups,
      isTriviaRunning: trivia,
    };
    expect(getsOwnGroup(room)).toBe(own);
  },
);
