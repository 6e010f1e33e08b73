import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { compose } from "./compose.ts";
import { Restrictions } from "./restrictions.ts";
import { ChatService } from "../../chat/chat-service.ts";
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

it("shows my picture to whom the room shows it, also after a lost line", () => {
  const { room } = roomWith();
  TestBed.inject(RoomTopics).clear();
  TestBed.inject(RoomTopics).applySnapshot({ me: peer("Me", { isProducingPrivateVideo: true }) });
  expect([room.ME_privateVideo, room.ME_privateScreenShare]).toEqual([true, false]);
});

it("tells every topic that someone left", () => {
  const { room, tell } = roomWith();
  room.PS_peers = [peer("Ana", { isRaiseHand: true, isEchoCancellationInProgress: true }), peer("Bo")];
  tell("peerClosed", { peerId: idOf("Ana") });
  expect(room).toMatchObject({
    PS_peers: [{ displayName: "Bo" }],
    GS_nonGroupedPeers: [{ displayName: "Bo" }],
    raiseHandCount: 0,
    numberOfPeersInEchoCancellationList: 0,
  });
});

it("hears the room also when another class is composed", () => {
  const { room, tell } = roomWith("Ana");
  TestBed.runInInjectionContext(() => new (compose(Restrictions))());
  tell("peerClosed", { peerId: idOf("Ana") });
  expect(room.PS_peers).toEqual([]);
});

it("keeps what I wrote through a lost connection and a reload, until I leave", () => {
  const { room } = roomWith("Ana");
  const [topics, chat] = [TestBed.inject(RoomTopics), TestBed.inject(ChatService)];
  const conversation = { channel: "EveryOne" } as const;
  chat.openEveryOnePanel();
  chat.draftOf(conversation).text = "Half a sen";
  room.initialMicStatus = true;

  topics.clear();
  expect([room.PS_peers, chat.openChats.length, chat.draftOf(conversation).text]).toEqual([[], 1, "Half a sen"]);

  const kept: unknown = JSON.parse(JSON.stringify(topics.keep()));
  topics.forget();
  expect([chat.openChats, chat.draftOf(conversation).text]).toEqual([[], ""]);
  topics.restore(kept as object);
  expect([chat.draftOf(conversation).text, room.initialMicStatus]).toEqual(["Half a sen", true]);
});

it("takes in what the room tells after its state, also when that has to wait", () => {
  const { room, tell } = roomWith();
  const topics = TestBed.inject(RoomTopics);
  topics.hold();
  tell("newPeer", peer("Bo"));
  topics.applySnapshot({ peers: [peer("Ana")] });
  expect(room.PS_peers.map(({ displayName }) => displayName)).toEqual(["Ana", "Bo"]);
});
