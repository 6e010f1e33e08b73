/*
 * Tests which tracks `LocalTile` plays while a screen is shared, and how often it asks for another
 * camera profile. Both tests build a room first and then call `show`, which creates the tile in
 * that room's injector.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { idOf, roomWith } from "../room-fixture.ts";
import { LocalTile } from "./local-tile.ts";
import { colourTrack } from "./track-fixture.ts";

const camera = colourTrack("teal");
const screen = colourTrack("white");

async function show(inputs: Partial<LocalTile>) {
  const tile = TestBed.createComponent(LocalTile);
  // `setInput` makes Angular call `ngOnChanges`, which plain assignment to the instance would
  // skip.
  for (const [name, value] of Object.entries({ name: "Me", ...inputs })) tile.componentRef.setInput(name, value);
  await tile.whenStable();
  // Queried anew at each call, because the tile adds and removes videos. They come in document
  // order.
  const videos = () => [...(tile.nativeElement as HTMLElement).querySelectorAll("video")];
  return { tile, played: () => videos().map((video) => (video.srcObject as MediaStream).getTracks()[0]), videos };
}

it("leaves my shared screen to the room while that shows it large", async () => {
  const { room, me } = roomWith("Ana");
  room.ME_secondVideoTrack = screen;
  const { tile, played, videos } = await show({ videoTrack: camera, secondVideoTrack: screen });
  expect(room.ME_fullShareScreenPeerId).toBe(me.id);
  expect(played()).toEqual([camera]);
  expect(videos()[0]?.classList).toContain("mirror");

  // Once Ana's screen is queued, mine is no longer the large one, so the tile plays it itself,
  // ahead of the camera. The first video then isn't mirrored, as a screen's text has to stay
  // readable.
  room.PS_peersSScreenTracks[idOf("Ana")] = screen;
  room.addPeerToStartInShareScreenQueueList({ peerId: idOf("Ana"), videoTrack: null });
  tile.detectChanges();
  expect(played()).toEqual([screen, camera]);
  expect(videos()[0]?.classList).not.toContain("mirror");
});

it("asks once for a sharper camera when its shape has settled", async () => {
  const { room } = roomWith();
  const sharper = vi.spyOn(room, "switchToPresentationProfile").mockResolvedValue();
  const normal = vi.spyOn(room, "switchToNormalProfile").mockResolvedValue();
  const { tile } = await show({ isRectangle: true });
  // Wide, narrow and wide again within the waiting time: each change restarts the timer, so only
  // the last shape leads to a request.
  for (const isRectangle of [false, true]) {
    tile.componentRef.setInput("isRectangle", isRectangle);
    tile.detectChanges();
  }
  await expect.poll(() => sharper).toHaveBeenCalledTimes(1);
  expect(normal).not.toHaveBeenCalled();
});
