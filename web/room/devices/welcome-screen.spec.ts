import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { roomWith } from "../room-fixture.ts";
import { WelcomeScreenComponent } from "./welcome-screen.ts";

/**
 * The change is applied when the devices are known but before the screen exists, so ngOnInit
 * already finds it.
 */
async function deviceCheck(change: (room: ReturnType<typeof roomWith>["room"]) => void = () => undefined) {
  const { room } = roomWith();
  const device = (kind: MediaDeviceKind) => ({ kind, deviceId: kind, label: "Built-in" }) as MediaDeviceInfo;
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue([device("audioinput"), device("videoinput")]);
  Object.assign(room, { ME_event: { eventName: "Planning" }, isWelcomeScreenVisible: true });
  await room._updateDevices();
  change(room);
  const screen = TestBed.createComponent(WelcomeScreenComponent);
  await screen.whenStable();
  const element = screen.nativeElement as HTMLElement;
  // A label that isn't there is passed over silently, so a wrong one shows only in a later
  // expectation.
  const press = (label: string) => element.querySelector<HTMLElement>(`[aria-label='${label}']`)?.click();
  return { room, screen, element, press };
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
  // Lists the kinds asked for in each call: exactly one call, for sound alone.
  expect(asked.mock.calls.map(([wanted]) => Object.keys(wanted ?? {}))).toEqual([["audio"]]);
});

it.each([
  { sort: "microphone", on: "Unmute microphone", off: "Mute microphone" },
  { sort: "camera", on: "Turn camera on", off: "Turn camera off" },
] as const)("leaves a $sort off that is turned off while it opens", async ({ sort, on, off }) => {
  // Holds the answer back, so that turning off falls between the request and the stream.
  const opened = Promise.withResolvers<MediaStream>();
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockReturnValue(opened.promise);
  const { room, screen, press } = await deviceCheck();
  press(on);
  await screen.whenStable();
  press(off);
  // Real tracks from a silent audio node and an empty canvas, since the test needs a readyState
  // that changes when they are stopped.
  const stream = new MediaStream([
    ...new AudioContext().createMediaStreamDestination().stream.getTracks(),
    ...document.createElement("canvas").captureStream().getTracks(),
  ]);
  opened.resolve(stream);
  const track = sort === "camera" ? stream.getVideoTracks()[0] : stream.getAudioTracks()[0];
  // The stream came after the user had changed their mind, so its track must be stopped and not
  // kept.
  await expect.poll(() => track?.readyState).toBe("ended");
  expect([room.initialMicStatus, room.initialWebcamStatus]).toEqual([false, false]);
});
