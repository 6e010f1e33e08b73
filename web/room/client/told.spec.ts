/*
 * Compares two pages for each deed: one where the host does it, and one that only hears of it by
 * notification. Both start from the same room, and people and switches must end up equal. This
 * catches a change that the host's own page makes differently from its notification handler.
 */
import { TestBed } from "@angular/core/testing";
import { EMPTY } from "rxjs";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { RoomClient } from "../room-client.ts";
import { peer, roomWith } from "../room-fixture.ts";

/** Enters a room whose host has muted somebody, and returns what the page shows of people and switches. */
function enter() {
  const { room, me, tell, socket } = roomWith();
  socket.answers.getAllGroups = [];
  // The dialog closes without emitting a value, so nothing waits for an answer from the user.
  vi.spyOn(room.dialog, "open").mockReturnValue({ afterClosed: () => EMPTY } as never);
  me.isHost = room.Event_isBreakoutRoomEnabled = true;
  // Ana starts with both restrictions, so that lifting them changes something, while Cy has
  // neither.
  room.PS_peers = [
    peer("Ana", { isMutedByHost: true, isVideoDisabledByHost: true }),
    peer("Bo", { isCoHost: true }),
    peer("Cy"),
  ];
  const isSwitch = (name: string) => name.startsWith("Event_") || name === "ME_lockLobby";
  const switches = () => Object.entries(room).filter(([name]) => isSwitch(name));
  return { room, tell, shown: () => ({ people: room.PS_peers, switches: Object.fromEntries(switches()) }) };
}
type Tell = ReturnType<typeof enter>["tell"];

it.each<[string, act: (room: RoomClient) => Promise<unknown>, hear: (tell: Tell) => void]>([
  ["mute all", (room) => room.muteAll(), (tell) => tell("muteAll")],
  ["let all unmute", (room) => room.allowToUnmuteAll(), (tell) => tell("allowToUnmuteAll")],
  ["disable all video", (room) => room.disableAllVideo(), (tell) => tell("disableAllVideo")],
  ["allow all video", (room) => room.allowToEnableAllVideo(), (tell) => tell("allowToEnableAllVideo")],
  ["end groups", (room) => room.disableBreakoutRoom(), (tell) => tell("breakoutRoomStatusChanged", { status: false })],
  ["lock the lobby", (room) => room.lockLobby(true), (tell) => tell("updateLockLobbyStatus", true)],
  [
    "end locks",
    (room) => room.lockUnlockGroupFeatureToggle(false),
    (tell) => tell("updateLockUnlockGroupFeatureStatus", false),
  ],
  [
    "end private video",
    (room) => room.setPrivateVideoFeatureStatus(false),
    (tell) => tell("privateVideoFeatureStatusChanged", { status: false }),
  ],
  [
    "let all record",
    (room) => room.recordHostAccess({ toggleButton: true, value: true }),
    (tell) => tell("recordHostAccess", { value: true }),
  ],
  [
    "begin a conference",
    (room) => room.switchEventManage(EventKind.Conference),
    (tell) => tell("switchEventManageChanged", { eventType: EventKind.Conference }),
  ],
])("who lets the room %s sees what all others see", async (_deed, act, hear) => {
  const host = enter();
  // The people are the room's own objects, so without a copy the deed could change this earlier
  // state too.
  const before = structuredClone(host.shown());
  await act(host.room);
  const done = structuredClone(host.shown());
  // A deed that changed nothing would otherwise pass, as both pages start out equal.
  expect(done).not.toEqual(before);

  // Without the reset, the second page would get the services of the first, with the deed already
  // done.
  TestBed.resetTestingModule();
  const other = enter();
  hear(other.tell);
  expect(other.shown()).toEqual(done);
});
