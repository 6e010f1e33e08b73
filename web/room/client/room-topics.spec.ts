import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { compose } from "./compose.ts";
import { Restrictions } from "./restrictions.ts";
import { RoomTopics } from "./room-topics.ts";
import { idOf, peer, roomWith } from "../room-fixture.ts";

it("joins without the parts of a snapshot that it can't read", () => {
  const { room } = roomWith();
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  TestBed.inject(RoomTopics).applySnapshot({
    peers: [peer("Ana", { isHost: true })],
    groups: "none",
    isMutedAll: true,
  });
  expect(room.PS_hostPeer?.displayName).toBe("Ana");
  expect(room.GS_Groups).toEqual([]);
  expect(room.Event_isMutedAll).toBe(true);
  expect(log).toHaveBeenCalledOnce();
});

it("tells every topic that someone left", () => {
  const { room, tell } = roomWith();
  room.PS_peers = [peer("Ana", { isRaiseHand: true, isEchoCancellationInProgress: true }), peer("Bo")];
  room.numberOfPeersInEchoCancellationList = 1;
  room.addToShareScreenQueueList({ peerId: idOf("Ana"), videoTrack: null });
  tell("peerClosed", { peerId: idOf("Ana") });
  expect(room).toMatchObject({
    PS_peers: [{ displayName: "Bo" }],
    GS_nonGroupedPeers: [{ displayName: "Bo" }],
    raiseHandCount: 0,
    numberOfPeersInEchoCancellationList: 0,
    ME_fullShareScreenPeerId: null,
  });
});

it("hears the room also when another class is composed", () => {
  const { room, tell } = roomWith("Ana");
  TestBed.runInInjectionContext(() => new (compose(Restrictions))());
  tell("peerClosed", { peerId: idOf("Ana") });
  expect(room.PS_peers).toEqual([]);
});
