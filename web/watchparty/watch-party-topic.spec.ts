/*
 * Checks that a press on play or pause is dropped within a second of another host's switch, and
 * that presses after one's own switch are sent.
 */
import { expect, it, vi } from "vitest";
import { roomWith } from "../room/room-fixture.ts";

it("a press on pause doesn't count when another host has just paused, as the button says play by then", async () => {
  vi.useFakeTimers({ toFake: ["performance"] });
  const { room, socket, tell } = roomWith("Bo");
  room.partyPlayback = { position: 0, startsAt: 0, isPlaying: true };
  tell("watchPartyPlayingModeCase", { playingMode: "Pause" });
  expect(room.partyPlayback.isPlaying).toBe(false);
  await room.watchPartyPlayingMode("Play");
  expect(socket.asked).toEqual([]);
  // A press is dropped while less than 1000 ms have passed, so after exactly 1000 it counts.
  vi.advanceTimersByTime(1000);
  socket.answers.watchPartyPlayingMode = {};
  await room.watchPartyPlayingMode("Play");
  expect(room.partyPlayback.isPlaying).toBe(true);
  await room.watchPartyPlayingMode("Pause");
  expect(room.partyPlayback.isPlaying, "after my own press each counts").toBe(false);
  vi.useRealTimers();
});
