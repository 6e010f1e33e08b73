import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { roomWith } from "../room-fixture.ts";
import { WelcomeScreenComponent } from "./welcome-screen.ts";

async function deviceCheck(change: (room: ReturnType<typeof roomWith>["room"]) => void = () => undefined) {
  const { room } = roomWith();
  const device = { deviceId: "one", label: "Built-in" } as MediaDeviceInfo;
  Object.assign(room, { ME_event: { eventName: "Planning" }, _mics: new Map([["one", device]]) });
  change(room);
  const screen = TestBed.createComponent(WelcomeScreenComponent);
  await screen.whenStable();
  const element = screen.nativeElement as HTMLElement;
  return { element, press: (label: string) => element.querySelector<HTMLElement>(`[aria-label='${label}']`)?.click() };
}

it("tells why the microphone stays off", async () => {
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", "NotAllowedError"));
  const { element, press } = await deviceCheck();
  press("Unmute microphone");
  await expect.poll(() => element.textContent).toContain("Your microphone is blocked.");
});

it("opens after a reload what was on before", async () => {
  const asked = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", "AbortError"));
  await deviceCheck((room) => Object.assign(room, { initialMicStatus: true, initialWebcamStatus: false }));
  expect(asked.mock.calls.map(([wanted]) => Object.keys(wanted ?? {}))).toEqual([["audio"]]);
});
