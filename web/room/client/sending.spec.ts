import { expect, it, vi } from "vitest";
import { refusal, roomWith } from "../room-fixture.ts";

const producer = () => {
  const state = { id: "p", paused: false, closed: false, pause: () => {}, resume: () => {}, close: () => {} };
  state.pause = () => void (state.paused = true);
  state.resume = () => void (state.paused = false);
  state.close = () => void (state.closed = true);
  return state as never as NonNullable<ReturnType<typeof roomWith>["room"]["_micProducer"]>;
};

it("goes on sending my voice when the room refuses to mute it, and the other way round", async () => {
  const { room, socket } = roomWith();
  room._micProducer = producer();
  room.ME_audioUnmute = true;
  socket.answers.pauseProducer = socket.answers.resumeProducer = refusal;
  await expect(room.muteMic()).rejects.toBe(refusal);
  expect([room._micProducer.paused, room.ME_audioUnmute, room.ME_me?.micInProgress]).toEqual([false, true, false]);

  delete socket.answers.pauseProducer;
  await room.muteMic();
  await expect(room.unmuteMic()).rejects.toBe(refusal);
  expect([room._micProducer.paused, room.ME_audioUnmute]).toEqual([true, false]);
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
