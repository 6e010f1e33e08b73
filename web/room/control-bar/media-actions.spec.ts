import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { roomWith } from "../room-fixture.ts";
import { MediaActions } from "./media-actions.ts";

it("tells whom the host has muted why they stay muted", async () => {
  const { room, me } = roomWith();
  const unmuteMic = vi.spyOn(room, "unmuteMic").mockResolvedValue();
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  const actions = TestBed.inject(MediaActions);
  me.isMutedByHost = true;
  await actions.unmuteMe();
  expect(toast).toHaveBeenCalledWith("You can't unmute until the host permits you.");
  me.isMutedByHost = false;
  await actions.unmuteMe();
  expect(unmuteMic).toHaveBeenCalledTimes(1);
});
