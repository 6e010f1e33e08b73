import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { refusal, roomWith } from "../room-fixture.ts";
import { Microphone } from "./microphone.ts";
import { Producers } from "./producers.ts";

const producer = () => {
  const state = {
    id: "p",
    paused: false,
    closed: false,
    on: () => {},
    pause: () => {},
    resume: () => {},
    close: () => {},
  };
  state.pause = () => void (state.paused = true);
  state.resume = () => void (state.paused = false);
  state.close = () => void (state.closed = true);
  return state as never as NonNullable<ReturnType<typeof roomWith>["room"]["_micProducer"]>;
};

/** In a room that takes my voice. The microphone opens when the test says so. */
function withMicrophone() {
  const inRoom = roomWith();
  const { room } = inRoom;
  const track = new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0];
  let open = () => {};
  vi.spyOn(TestBed.inject(Microphone), "openMicrophone").mockReturnValue(
    new Promise((opened) => (open = () => opened(track))),
  );
  const producers = TestBed.inject(Producers);
  vi.spyOn(producers, "canSend").mockReturnValue(true);
  const sent = vi.spyOn(producers, "send").mockImplementation(() => Promise.resolve(producer() as never));
  return { ...inRoom, sent, open: () => open(), isHeard: () => room._micProducer?.paused === false };
}

it("stays silent when it is muted while the microphone is still being opened, by me or by the host", async () => {
  for (const mute of [
    ({ room }: ReturnType<typeof withMicrophone>) => room.muteMic(),
    ({ tell }: ReturnType<typeof withMicrophone>) => Promise.resolve(tell("mutePeer")),
  ]) {
    const inRoom = withMicrophone();
    const { room, me, open, isHeard } = inRoom;
    const opening = room.enableMic();
    await mute(inRoom);
    open();
    await opening;
    expect([isHeard(), room.ME_audioUnmute, me.micInProgress]).toEqual([false, false, false]);
    TestBed.resetTestingModule();
  }
});

it("silences me here whatever the room says, and lets me speak only when it agrees", async () => {
  const { room, socket, open, isHeard } = withMicrophone();
  open();
  await room.enableMic();
  expect(isHeard()).toBe(true);
  socket.answers.pauseProducer = socket.answers.resumeProducer = refusal;
  await expect(room.muteMic()).rejects.toBe(refusal);
  expect([isHeard(), room.ME_audioUnmute, room.ME_me?.micInProgress]).toEqual([false, false, false]);
  await expect(room.unmuteMic()).rejects.toBe(refusal);
  expect([isHeard(), room.ME_audioUnmute]).toEqual([false, false]);

  delete socket.answers.resumeProducer;
  const unmuting = room.unmuteMic();
  await expect(room.muteMic()).rejects.toBe(refusal); // the last press counts
  await unmuting;
  expect([isHeard(), room.ME_audioUnmute]).toEqual([false, false]);
});

it("asks nobody for camera and microphone on the way into a webinar", async () => {
  const { room } = roomWith();
  vi.spyOn(navigator.mediaDevices, "enumerateDevices").mockResolvedValue([
    { kind: "videoinput", deviceId: "", label: "" } as MediaDeviceInfo,
  ]);
  const opened = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", "AbortError"));
  room.Event_mode = EventKind.Webinar;
  await room._updateDevices();
  expect(opened).not.toHaveBeenCalled();
  room.Event_mode = EventKind.Normal;
  await room._updateDevices();
  expect(opened).toHaveBeenCalledOnce();
});

it("turns the camera off here whatever the room says, so that it can be turned on again", async () => {
  const { room, socket } = roomWith();
  const camera = (room._webcamProducer = producer());
  room.ME_videoVisible = true;
  socket.answers.closeProducer = refusal;
  await expect(room.disableWebcam()).rejects.toBe(refusal);
  expect([camera.closed, room._webcamProducer, room.ME_videoVisible]).toEqual([true, null, false]);
});

it("has nothing to do for a preview that isn't there", async () => {
  await expect(roomWith().room.disableWebcam(true)).resolves.toBeUndefined();
});

it("silences me when the host says so, once", () => {
  const { room, tell } = roomWith();
  const toast = vi.spyOn(room.activity, "toast");
  tell("mutePeer");
  tell("mutePeer");
  expect(room.ME_me?.isMutedByHost).toBe(true);
  expect(toast).toHaveBeenCalledOnce();
});
