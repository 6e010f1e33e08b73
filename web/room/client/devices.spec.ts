import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it, vi } from "vitest";
import { DeviceChoice } from "../devices/device-choice.ts";
import { roomWith } from "../room-fixture.ts";

afterEach(() => localStorage.clear());

const device = (kind: string, label: string, deviceId = label) => ({ kind, deviceId, label }) as MediaDeviceInfo;

it("uses the chosen microphone whenever it is there, also on another day", async () => {
  const known = vi.spyOn(navigator.mediaDevices, "enumerateDevices");
  const thereAre = async (room: ReturnType<typeof roomWith>["room"], ...devices: MediaDeviceInfo[]) => {
    known.mockResolvedValue(devices);
    await room._updateDevices();
    return room.selectedMicDeviceId;
  };
  const [laptop, headset] = [device("audioinput", "Built-in"), device("audioinput", "Headset")];
  const { room } = roomWith();
  expect(await thereAre(room, laptop, headset)).toBe("Built-in");
  await TestBed.inject(DeviceChoice).choose("microphone", "Headset");
  expect(await thereAre(room, laptop)).toBe("Built-in");
  const change = vi.fn();
  room.chosenIsBack.subscribe(change);
  expect(await thereAre(room, laptop, headset)).toBe("Headset");
  expect(change).toHaveBeenCalledExactlyOnceWith("microphone");

  TestBed.resetTestingModule();
  const next = roomWith().room;
  expect(next.constraintOf("microphone"), "before the browser names any").toEqual({ deviceId: "Headset" });
  expect(await thereAre(next, laptop, device("audioinput", "Headset", "new id"))).toBe("new id");
});

it("asks where the page says why, and only for what the browser doesn't name yet", async () => {
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue([
    device("audioinput", "Built-in"),
    device("videoinput", ""),
  ]);
  vi.spyOn(navigator.permissions, "query").mockResolvedValue({ state: "prompt" } as PermissionStatus);
  const opened = vi.spyOn(navigator.mediaDevices, "getUserMedia");
  opened.mockRejectedValue(new DOMException("", "NotAllowedError"));
  const { room } = roomWith();
  await room._updateDevices();
  expect(opened).not.toHaveBeenCalled();
  await room.askForDevices();
  expect(opened).toHaveBeenCalledExactlyOnceWith({ audio: false, video: true });
  expect(room.deviceAccess).toEqual({ microphone: "granted", camera: "refused" });
});
