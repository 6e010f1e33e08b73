/*
 * Takes Tom through two echo notifications and shows that the notice's press sends one request,
 * however late it's pressed again.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { idOf, roomWith } from "../room-fixture.ts";

it("says why two don't hear each other, and a press takes it back once", async () => {
  const { tell, socket } = roomWith("Tom");
  const tellAbsent = vi.spyOn(TestBed.inject(ToastService), "tellAbsent").mockReturnValue();
  tell("echoCancellationStateChanged", { peerID: idOf("Tom") });
  const told =
    "You and Tom seem to sit side by side, so you don't hear them here. Press here if you don't sit together.";
  expect(tellAbsent).toHaveBeenCalledExactlyOnceWith(told, expect.any(Function));
  const press = tellAbsent.mock.calls[0]?.[1];
  press?.();
  // Notified a second time, Tom leaves the set of neighbours, so the next press finds him gone and
  // sends nothing.
  tell("echoCancellationStateChanged", { peerID: idOf("Tom") });
  press?.(); // pressed in the list of notifications
  await Promise.resolve();
  expect(socket.asked).toEqual([["changeEchoCancellationState", { peerId: idOf("Tom"), isBeside: false }]]);
});
