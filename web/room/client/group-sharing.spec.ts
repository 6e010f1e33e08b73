import { TestBed } from "@angular/core/testing";
import { Subject } from "rxjs";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { group, peer, roomWith } from "../room-fixture.ts";
import { Camera } from "./camera.ts";
import { RoomTopics } from "./room-topics.ts";

it.each<[string, (made: ReturnType<typeof roomWith>) => void]>([
  [
    "comes onto a stage",
    ({ room }) => {
      room.ownCamera.isWanted = true;
      room.GS_Groups = [group("Stage", ["me"], { isPanelGroup: true })];
      room.updateGroupsDetails();
      room.updateGroupsDetails();
    },
  ],
  [
    "was on a studio's stage when a conference began",
    ({ room, tell }) => {
      room.Event_mode = EventKind.Studio;
      room.ownCamera.isWanted = true;
      room.GS_Groups = [group("Stage", ["me"], { isPanelGroup: true })];
      room.updateGroupsDetails();
      tell("switchEventManageChanged", { eventType: EventKind.Conference });
    },
  ],
  [
    "was away when the host switched that off",
    ({ room }) => {
      room._joinOrStartEventInProgress = room.initialWebcamStatus = true;
      const me = peer("Me", { isProducingPrivateVideo: true });
      TestBed.inject(RoomTopics).applySnapshot({ me, isPrivateVideoEnabled: false });
    },
  ],
])("asks once before everybody sees the camera that was for a group alone, of who %s", async (_who, come) => {
  const made = roomWith();
  const { room, me, socket } = made;
  me.isProducingPrivateVideo = true;
  const answered = new Subject<undefined>();
  const open = vi.spyOn(room.dialog, "open").mockReturnValue({ afterClosed: () => answered } as never);
  const disable = vi.spyOn(TestBed.inject(Camera), "disableWebcam").mockResolvedValue();
  come(made);
  expect([open.mock.calls.length, room.ME_privateVideo]).toEqual([1, true]);
  answered.next(undefined); // stands for no
  await expect.poll(() => room.ME_privateVideo).toBe(false);
  expect(disable).toHaveBeenCalledOnce();
  expect(socket.asked.map(([name]) => name)).toContain("peerPublicPrivateVideoModeChanged");
});
