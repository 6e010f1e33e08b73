/*
 * Runs the room's device handling against a faked browser: the spies decide which devices exist,
 * what permission says and how opening ends, and the tests read the resulting selection, access
 * state or speaker calls. A new device list counts once _updateDevices has run, since it compares
 * that list with the previous one. Resetting the TestBed plays the part of a reload: the services
 * are made anew, while localStorage keeps the choice.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it, vi } from "vitest";
import { DeviceChoice } from "../devices/device-choice.ts";
import { roomWith } from "../room-fixture.ts";

// Choices are stored there, so one test's headset would otherwise be selected in the next.
afterEach(() => localStorage.clear());

/**
 * The label doubles as the id unless a test needs them to differ.
 */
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
  // The choice survives the headset's absence: the first known device merely stands in until it
  // returns.
  expect(await thereAre(room, laptop)).toBe("Built-in");
  const change = vi.fn();
  room.selectedAnew.subscribe(change);
  // The headset is missing from the previous list and isn't selected, so it counts as back and
  // selectedAnew emits.
  expect(await thereAre(room, laptop, headset)).toBe("Headset");
  expect(change).toHaveBeenCalledExactlyOnceWith("microphone");

  TestBed.resetTestingModule();
  const next = roomWith().room;
  // A plain id is a wish, not a demand: with exact, opening would fail if the device were gone.
  expect(next.constraintOf("microphone"), "before the browser names any").toEqual({ deviceId: "Headset" });
  // The stored id matches nothing here, so the device is found by its label and its new id is
  // selected.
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
  // The microphone already has a label, so it is granted without asking and audio stays false.
  expect(opened).toHaveBeenCalledExactlyOnceWith({ audio: false, video: true });
  expect(room.deviceAccess).toEqual({ microphone: "granted", camera: "refused" });
});

it("asks for each device by itself where another program holds one of them", async () => {
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue([
    device("audioinput", ""),
    device("videoinput", ""),
  ]);
  vi.spyOn(navigator.permissions, "query").mockResolvedValue({ state: "prompt" } as PermissionStatus);
  // Asking for both fails because video is included. As that is no refusal, each kind is asked for
  // again alone: audio succeeds, video ends as busy.
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation((wanted) =>
    wanted?.video ? Promise.reject(new DOMException("", "NotReadableError")) : Promise.resolve(new MediaStream()),
  );
  const { room } = roomWith();
  await room.askForDevices();
  expect(room.deviceAccess).toEqual({ microphone: "granted", camera: "busy" });
});

it("uses the headset that the system makes its default microphone", async () => {
  const known = vi.spyOn(navigator.mediaDevices, "enumerateDevices");
  const { room } = roomWith();
  const change = vi.fn();
  room.selectedAnew.subscribe(change);
  // The id stays "default" throughout, so the group alone tells of the switch. The first pass has
  // no earlier group to compare, the second finds the same one, and the third differs and emits.
  for (const groupId of ["laptop", "laptop", "headset"]) {
    expect(change).not.toHaveBeenCalled();
    known.mockResolvedValue([{ ...device("audioinput", "Default", "default"), groupId }]);
    await room._updateDevices();
  }
  expect(change).toHaveBeenCalledExactlyOnceWith("microphone");
});

it("lets all that plays be heard on the chosen speaker, also after a reload", async () => {
  const speakers = [device("audiooutput", "Default", "default"), device("audiooutput", "Headset")];
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue(speakers);
  const heardOn = new Map<HTMLMediaElement, string>();
  vi.spyOn(HTMLMediaElement.prototype, "setSinkId").mockImplementation(function (this: HTMLMediaElement, id) {
    heardOn.set(this, id);
    return Promise.resolve();
  });
  const [song, film] = [new Audio(), document.createElement("video")];
  // Players are looked up in the document, and play is caught there while capturing, so detached
  // elements would be missed.
  document.body.append(song, film);
  await roomWith().room._updateDevices();
  song.dispatchEvent(new Event("play"));
  expect(heardOn.size, "the system's own").toBe(0);
  await TestBed.inject(DeviceChoice).choose("speaker", "Headset");
  expect(heardOn.get(song)).toBe("Headset");

  TestBed.resetTestingModule();
  const { room } = roomWith();
  await room._updateDevices();
  // The update has already routed both players, so this leaves just what the play event causes.
  heardOn.clear();
  film.dispatchEvent(new Event("play"));
  expect([...heardOn]).toEqual([[film, "Headset"]]);

  const programme = new MediaStream(document.createElement("canvas").captureStream().getTracks());
  film.srcObject = programme;
  heardOn.clear();
  film.dispatchEvent(new Event("play"));
  expect(heardOn.size, "a picture without a sound").toBe(0);
  const [sound] = new AudioContext().createMediaStreamDestination().stream.getTracks();
  if (sound) programme.addTrack(sound);
  // A track added by script fires no event on the stream, so the page has to report it.
  await room.soundChanged(programme);
  expect([...heardOn]).toEqual([[film, "Headset"]]);
  song.remove();
  film.remove();
});
