/*
 * Checks what becomes of a camera or screen that was for one group when that group stops being
 * apart from the rest. The first test covers three ways to lose the privacy and expects one
 * question each. The second lets the room end the camera while the question is open. The third
 * loses the connection, comes back to the same or to merged groups, and then does so again from
 * kept data, as after a reload.
 */
import { TestBed } from "@angular/core/testing";
import { Subject } from "rxjs";
import { expect, it, vi } from "vitest";
import { EventKind, ProducerKind } from "../../../protocol/enumerations.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { group, peer, roomWith } from "../room-fixture.ts";
import { Camera } from "./camera.ts";
import { Producers } from "./producers.ts";
import { RoomTopics } from "./room-topics.ts";
import { ScreenCapture } from "./screen-capture.ts";

it.each<[string, (made: ReturnType<typeof roomWith>) => void]>([
  [
    "comes onto a stage",
    ({ room }) => {
      room.ownCamera.isWanted = true;
      room.GS_Groups = [group("Stage", ["me"], { isPanelGroup: true })];
      room.updateGroupsDetails();
      // The second update finds me on the stage still and must not open a second dialog.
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
      // The groups stay as they are and the change of mode alone makes the stage visible to all,
      // so the question has to come from that.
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
  // While the question is open, the camera still counts as private.
  expect([open.mock.calls.length, room.ME_privateVideo]).toEqual([1, true]);
  answered.next(undefined); // stands for no
  await expect.poll(() => room.ME_privateVideo).toBe(false);
  expect(disable).toHaveBeenCalledOnce();
  expect(socket.asked.map(([name]) => name)).toContain("peerPublicPrivateVideoModeChanged");
});

it("turns my camera off that was for my group alone when the room has ended it, until I say that all may see it", async () => {
  const { room, me, tell } = roomWith("Ana");
  me.isProducingPrivateVideo = room.ownCamera.isWanted = true;
  const answered = new Subject<"yes">();
  vi.spyOn(room.dialog, "open").mockReturnValue({ afterClosed: () => answered } as never);
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  const camera = TestBed.inject(Camera);
  const disable = vi.spyOn(camera, "disableWebcam").mockResolvedValue();
  const enable = vi.spyOn(camera, "enableWebcam").mockResolvedValue();
  tell("breakoutRoomStatusChanged", { status: false });
  // Comes before the answer: the camera goes off at once with a toast, and the later yes has to
  // switch it on again, now for everybody.
  tell("privateSharingEnded", { sourceType: ProducerKind.Webcam });
  expect(disable).toHaveBeenCalledOnce();
  expect(toast).toHaveBeenCalledOnce();
  expect(enable).not.toHaveBeenCalled();
  answered.next("yes");
  await expect.poll(() => enable.mock.calls.length).toBe(1);
  expect(room.ME_privateVideo).toBe(false);
});

/**
 * In the first set Ana is apart from me. In the second she is with me, and the one other group is
 * a stage, which doesn't count as being apart after the return.
 */
const [apart, together] = [
  [group("Mine", ["me"]), group("Theirs", ["Ana"])],
  [group("Theirs", ["Ana", "me"]), group("Stage", ["Bo"], { isPanelGroup: true })],
];

// In the second row Ana was apart and is now in my group, so the groups have merged. In the third
// the person noted is Bo, who is still on the stage and not with me, so nothing is ended.
it.each([
  { what: "on again for my group alone", before: apart, after: apart, comesBack: true },
  { what: "off when all groups have become one", before: apart, after: together, comesBack: false },
  { what: "on again where there was one group all along", before: together, after: together, comesBack: true },
])("is $what after a lost line and a reload", async ({ before, after, comesBack }) => {
  const { room } = roomWith("Ana", "Bo");
  const topics = TestBed.inject(RoomTopics);
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  vi.spyOn(TestBed.inject(Producers), "canSend").mockReturnValue(true);
  vi.spyOn(TestBed.inject(ScreenCapture), "choose").mockResolvedValue(document.createElement("canvas").captureStream());
  const send = vi.spyOn(TestBed.inject(Producers), "send").mockResolvedValue({ on: () => {} } as never);
  const isPrivate = { isProducingPrivateVideo: true, isProducingPrivateShareScreen: true };
  const comeBack = () =>
    topics.applySnapshot({ me: peer("Me", isPrivate), peers: [peer("Ana"), peer("Bo")], groups: after });
  room.GS_Groups = before;
  room.updateGroupsDetails();
  room.ownCamera.isWanted = true;
  await room.enableShare();
  const kept = topics.keep();

  room.keepShare();
  topics.clear();
  // By now the list of groups is empty, so the people noted by the first call have to be kept and
  // not replaced by nobody.
  topics.clear(); // lost again on the way in
  comeBack();
  await room.resumeShare();
  // One send comes from `enableShare` and a second from `resumeShare` if the screen comes back,
  // hence 2 or 1.
  expect([room.ownCamera.isWanted, send.mock.calls.length]).toEqual([comesBack, comesBack ? 2 : 1]);
  expect(toast.mock.calls.map(([text]) => text.split(":")[0])).toEqual(
    comesBack ? [] : ["Your camera is off", "Your screen is no longer shared"],
  );

  topics.clear();
  // Drops what `clear` has noted, so that the people can come from `restore` alone.
  topics.forget();
  topics.restore(kept);
  comeBack();
  expect(room.ownCamera.isWanted).toBe(comesBack);
});
