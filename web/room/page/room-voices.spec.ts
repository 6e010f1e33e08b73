/*
 * These tests render RoomVoices over a room from the fixture and read back which audio elements it
 * made and how loud they are. Hearing is worked out anew in each change detection, so a test
 * changes a field of the room and then calls "played" to see the effect. The same pass also
 * updates the room's record of who is speaking, which some tests check beside the elements.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { RoomTopics } from "../client/room-topics.ts";
import { group, idOf, peer, roomWith } from "../room-fixture.ts";
import { RoomVoices } from "./room-voices.ts";

/**
 * Supplies real audio tracks without a microphone. Each test gets its own context, closed
 * afterwards together with its tracks' source.
 */
let context: AudioContext;
beforeEach(() => (context = new AudioContext()));
afterEach(() => context.close());

const ana = idOf("Ana");

/** Ana and Bo speak in another group, which doesn't show its members. */
function listen() {
  const made = roomWith("Ana", "Bo");
  const { room } = made;
  room.GS_Groups = [group("one", ["me"]), group("two", ["Ana", "Bo"], { isAnonymous: true })];
  room.updateGroupsDetails();
  // Kept as a function because a lost connection may take the mode and the tracks with it: the
  // second test calls it again after each loss.
  const speak = () => {
    room.Event_mode = EventKind.WatchParty; // its hosts can pass the microphone
    for (const { id } of room.PS_peers)
      room.PS_peersAudioTracks[id] = context.createMediaStreamDestination().stream.getAudioTracks()[0];
  };
  speak();
  const voices = TestBed.createComponent(RoomVoices);
  // Detects changes first, which runs ngDoCheck and renders its result. A muted element counts as
  // 0 whatever its volume says, since silence may be set either way.
  const played = () => {
    voices.detectChanges();
    const sounds = [...(voices.nativeElement as HTMLElement).querySelectorAll<HTMLAudioElement>("audio[data-peer]")];
    return Object.fromEntries(sounds.map((sound) => [sound.dataset["peer"], sound.muted ? 0 : sound.volume]));
  };
  return { ...made, speak, played };
}

it("plays whom I may hear, also of people without a tile, and the header names nobody else", () => {
  const { room, played } = listen();
  expect(played()).toEqual({});
  // The passed microphone carries Ana's voice across groups, while Bo, in the same group as she,
  // stays unheard.
  room.Event_micPeerId = ana;
  expect(played()).toEqual({ Ana: 0.8 });
  expect(Object.keys(room.ME_speakingPeerTrackStatus)).toEqual([ana]);
  room.Event_isListenAll = true;
  expect(Object.keys(played())).toEqual(["Ana", "Bo"]);
  // Her track is still there, so this flag alone takes her out. As she was heard in the pass
  // before, her speaking status is withdrawn too.
  Object.assign(room.peerOf(ana) ?? {}, { isEchoCancellationInProgress: true });
  expect(Object.keys(played()), "Ana sits beside me").toEqual(["Bo"]);
  expect(Object.keys(room.ME_speakingPeerTrackStatus)).toEqual([idOf("Bo")]);
});

it("keeps whom I silenced silent when the connection was lost, mine or theirs, until I leave", () => {
  const { room, tell, speak, played } = listen();
  const topics = TestBed.inject(RoomTopics);
  const volume = () => {
    speak();
    room.Event_micPeerId = ana;
    return played()["Ana"];
  };
  room.PS_webinarPeersVolumeStatus[ana] = 0;
  expect(volume()).toBe(0);
  // My own loss: everything is cleared and a snapshot brings Ana back. The messages further down
  // play her loss instead, and "forget" stands for leaving, after which she is back at 0.8.
  topics.clear();
  topics.applySnapshot({ peers: [peer("Ana")] });
  expect(volume()).toBe(0);
  tell("peerClosed", { peerId: ana });
  tell("newPeer", peer("Ana"));
  expect(volume()).toBe(0);
  topics.forget();
  expect(volume()).toBe(0.8);
});
