/*
 * Checks which tracks a remote tile plays, and that its voice signs change without a redraw, by
 * writing straight into the `RoomClient` that the tile injects.
 */
import { TestBed } from "@angular/core/testing";
import { beforeEach, expect, it } from "vitest";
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
});

/**
 * Goes through `setInput`, so that `ngOnChanges` runs as it would under a parent. The returned
 * `played` reads the page afresh at each call, in the order of the video elements.
 */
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
  room.GS_myGroupId = idOf("elsewhere");
  const { tile, played } = await show();
  expect(played()).toEqual([screen, camera]);

  // Now the room shows her screen large, so the tile falls back from the share to the camera.
  room.PS_peers = [ana];
  room.GS_myGroupId = null;
  tile.detectChanges();
  expect(played()).toEqual([camera]);

  // Video turned off on this side takes away the picture, though both tracks are still there.
  room.PS_peersVideoDisabledLocallyStatus[ana.id] = true;
  tile.detectChanges();
  expect(played()).toEqual([]);
  expect((tile.nativeElement as HTMLElement).textContent).toContain("A");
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
  // No `detectChanges` follows, so the classes can be right only if the voice signs update
  // themselves.
  TestBed.inject(RoomTopics).notify("newVoiceActivities", { [ana.id]: 7 });
  expect(voice()).toEqual(["speaks", "level-7"]);
});
