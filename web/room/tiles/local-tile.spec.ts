import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { idOf, roomWith } from "../room-fixture.ts";
import { LocalTile } from "./local-tile.ts";
import { colourTrack } from "./track-fixture.ts";

const camera = colourTrack("teal");
const screen = colourTrack("white");

async function show(inputs: Partial<LocalTile>) {
  const tile = TestBed.createComponent(LocalTile);
  for (const [name, value] of Object.entries({ name: "Me", ...inputs })) tile.componentRef.setInput(name, value);
  await tile.whenStable();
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

  room.PS_peersSScreenTracks[idOf("Ana")] = screen;
  room.addPeerToStartInShareScreenQueueList({ peerId: idOf("Ana"), videoTrack: null });
  tile.detectChanges();
  expect(played()).toEqual([screen, camera]);
  expect(videos()[0]?.classList).not.toContain("mirror");
});

it("tells whom the host has muted why they stay muted", async () => {
  const { room, me } = roomWith();
  const unmuteMic = vi.spyOn(room, "unmuteMic").mockResolvedValue();
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  const { tile } = await show({});
  me.isMutedByHost = true;
  await tile.componentInstance.unmuteMe();
  expect(toast).toHaveBeenCalledWith("You can't unmute until the host permits you.");
  me.isMutedByHost = false;
  await tile.componentInstance.unmuteMe();
  expect(unmuteMic).toHaveBeenCalledTimes(1);
});

it("asks once for a sharper camera when its shape has settled", async () => {
  const { room } = roomWith();
  const sharper = vi.spyOn(room, "switchToPresentationProfile").mockResolvedValue();
  const normal = vi.spyOn(room, "switchToNormalProfile").mockResolvedValue();
  const { tile } = await show({ isRectangle: true });
  for (const isRectangle of [false, true]) {
    tile.componentRef.setInput("isRectangle", isRectangle);
    tile.detectChanges();
  }
  await expect.poll(() => sharper).toHaveBeenCalledTimes(1);
  expect(normal).not.toHaveBeenCalled();
});
