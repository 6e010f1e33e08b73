import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
import { LocalPeer } from "../client/local-peer.ts";
import { RoomTopics } from "../client/room-topics.ts";
import { idOf, peer } from "../room-fixture.ts";
import { colourTrack } from "./track-fixture.ts";
import { RoomClient } from "../room-client.ts";
import { RemoteTile } from "./remote-tile.ts";

const camera = colourTrack("teal");
const screen = colourTrack("white");
const ana = peer("Ana", { isProducingVideo: true, isSharingScreen: true });
let room: RoomClient;

beforeEach(() => {
  room = TestBed.inject(RoomClient);
  Object.assign(room, {
    setLayerOfPeer: () => Promise.resolve(),
    addToShareScreenQueueList: () => undefined,
    removeFromShareScreenQueueList: () => undefined,
  });
});

async function show(said = ana) {
  const tile = TestBed.createComponent(RemoteTile);
  for (const [name, value] of Object.entries({
    peer: said,
    producingAudio: said.isProducingAudio,
    producingVideo: said.isProducingVideo,
    sharingScreen: said.isSharingScreen,
  }))
    tile.componentRef.setInput(name, value);
  await tile.whenStable();
  const played = () =>
    [...(tile.nativeElement as HTMLElement).querySelectorAll("video")].map(
      (video) => (video.srcObject as MediaStream).getTracks()[0],
    );
  return { tile, played };
}

it("shows a shared screen with the camera over it, and the camera alone when the room shows that screen large", async () => {
  room.PS_peersVideoTracks[ana.id] = camera;
  room.PS_peersSScreenTracks[ana.id] = screen;
  const { tile, played } = await show();
  expect(played()).toEqual([screen, camera]);

  room.ME_fullShareScreenPeerId = ana.id;
  tile.detectChanges();
  expect(played()).toEqual([camera]);

  room.PS_peersVideoDisabledLocallyStatus[ana.id] = true;
  tile.detectChanges();
  expect(played()).toEqual([]);
  expect((tile.nativeElement as HTMLElement).textContent).toContain("A");
});

it("plays only whom I may hear, and the header names nobody else", async () => {
  const context = new AudioContext();
  room.PS_peersAudioTracks[ana.id] = context.createMediaStreamDestination().stream.getAudioTracks()[0];
  room.ME_me = new LocalPeer(idOf("me"), "Me");
  const { tile } = await show(peer("Ana", { isProducingAudio: true, iGroupId: idOf("elsewhere") }));
  tile.componentRef.setInput("audioAudible", true);
  for (const micPeerId of [null, ana.id, null]) {
    room.Event_micPeerId = micPeerId;
    tile.detectChanges();
    expect((tile.nativeElement as HTMLElement).querySelector("audio") !== null).toBe(micPeerId !== null);
    await expect.poll(() => Object.keys(room.ME_speakingPeerTrackStatus)).toEqual(micPeerId ? [ana.id] : []);
  }
  await context.close();
});

it("keeps whom I silenced silent when the connection was lost, mine or theirs, until I leave", async () => {
  const context = new AudioContext();
  const speaker = peer("Ana", { isProducingAudio: true });
  const volume = async () => {
    room.PS_peersAudioTracks[ana.id] = context.createMediaStreamDestination().stream.getAudioTracks()[0];
    room.ME_me = new LocalPeer(idOf("me"), "Me");
    room.Event_micPeerId = ana.id;
    const { tile } = await show(speaker);
    tile.componentRef.setInput("audioAudible", true);
    tile.detectChanges();
    const sound = () => (tile.nativeElement as HTMLElement).querySelector("audio")?.volume;
    return { tile, sound };
  };
  const { tile, sound } = await volume();
  expect(sound()).toBe(0.8);
  tile.componentInstance.setVolume(0);
  tile.detectChanges();
  expect(sound()).toBe(0);
  tile.destroy();

  const topics = TestBed.inject(RoomTopics);
  topics.clear();
  topics.applySnapshot({ peers: [speaker] });
  expect((await volume()).sound()).toBe(0);
  topics.notify("peerClosed", { peerId: ana.id });
  topics.notify("newPeer", speaker);
  expect((await volume()).sound()).toBe(0);
  topics.forget();
  expect((await volume()).sound()).toBe(0.8);
  await context.close();
});

it("shows a voice at once, although the page is not drawn for it", async () => {
  const { tile } = await show(peer("Ana", { isProducingAudio: true }));
  const voice = () =>
    [".shadow-level", ".mic-status"].map(
      (part) =>
        /speaks|silent|level-\d/.exec((tile.nativeElement as HTMLElement).querySelector(part)?.className ?? "")?.[0],
    );
  expect(voice()).toEqual(["silent", "level-0"]);
  room.PS_peers = [ana];
  TestBed.inject(RoomTopics).notify("newVoiceActivities", { [ana.id]: 7 });
  expect(voice()).toEqual(["speaks", "level-7"]);
});
