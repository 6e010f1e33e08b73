/*
 * Checks which lines a tile's menu offers for a given role, event kind and state of the other
 * person. The tests change the shared me and room step by step and compare the labels, so later
 * expectations build on earlier changes.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { LocalPeer } from "../client/local-peer.ts";
import { peer } from "../room-fixture.ts";
import { RoomClient } from "../room-client.ts";
import { type MenuState, peerMenuLines } from "./peer-menu-lines.ts";

let room: RoomClient;
let me: LocalPeer;
beforeEach(() => {
  room = TestBed.inject(RoomClient);
  // Both names hold the same object, so setting me.isHost later also changes what the menu reads
  // from the room.
  room.ME_me = me = new LocalPeer("me000000", "Maya Lindqvist");
});

/**
 * Builds a peer called Ana and a quiet tile, each open to overrides, and returns the labels in
 * menu order.
 */
const labels = (said: Partial<PeerRecord> = {}, tile: Partial<MenuState> = {}) =>
  peerMenuLines({
    room,
    peer: peer("Ana", said),
    bInviteOptionVisible: false,
    isStagePeer: false,
    enablePublicChat: true,
    ...tile,
  }).map((line) => line.label.trim());

it("a host may do what the participant's state leaves to do", () => {
  me.isHost = true;
  // toEqual also checks the order, which is that of the list in peer-menu-lines.ts.
  expect(labels({ isProducingAudio: true, isProducingVideo: true })).toEqual([
    "Mute Attendee",
    "Disable Video",
    "Ban from public chat",
    "Make Host",
    "Kick out",
  ]);
  // No video line is expected: this peer sends no picture, and hasn't been disabled by the host
  // either.
  expect(labels({ isCoHost: true, isMutedByHost: true })).toEqual([
    "Allow to Unmute",
    "Ban from public chat",
    "Remove Host",
    "Kick out",
  ]);
});

it("whoever is let in can be written to, unless a webinar's host has switched that off", () => {
  // A group id other than null is what counts as being let in. The default peer gets no chat line
  // in the other tests.
  const admitted = { iGroupId: "group000" };
  expect(labels(admitted)).toEqual(["Message privately"]);
  room.Event_mode = EventKind.Webinar;
  expect(labels({ ...admitted, isWebinarChatHide: true })).toEqual([]);
});

it("others may only invite to their group, once", () => {
  expect(labels({ isMutedByHost: true })).toEqual([]);
  room.GS_myGroupId = "group000";
  expect(labels({}, { bInviteOptionVisible: true })).toEqual(["Invite to my group"]);
  // The key must be the id that the fixture gives to Ana, or the invitation would be missed.
  room.PS_peersGroupInviteStatus["ana00000"] = true;
  expect(labels({}, { bInviteOptionVisible: true })).toEqual(["Cancel Invite"]);
});

it("a conference has a stage and a microphone to pass, a webinar has presenters", () => {
  me.isHost = true;
  room.Event_mode = EventKind.Conference;
  // Other lines may be there too, in whatever order, as this test is about the stage alone.
  expect(labels()).toEqual(expect.arrayContaining(["Pass mic", "Invite on stage"]));
  expect(labels({}, { isStagePeer: true })).not.toContain("Pass mic");
  room.Event_micPeerId = "ana00000";
  expect(labels()).toContain("Take back mic");

  room.Event_mode = EventKind.Webinar;
  expect(labels()).toContain("Make presenter");
  me.isHost = false;
  // A co-host passes most host checks, so this pins down that presenters are up to the host.
  me.isCoHost = true;
  expect(labels()).not.toContain("Make presenter");
});
