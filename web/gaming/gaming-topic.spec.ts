/*
 * Checks when a game that was being streamed is shown again, and when people from the lobby are
 * greeted. The tests act through RoomTopics, the room's state and its notifications, so they also
 * cover how kept state travels between the topics.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../protocol/enumerations.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { roomWith } from "../room/room-fixture.ts";

it("shows my game again after a lost line and a reload meanwhile, but not after a sleep", () => {
  const { room } = roomWith();
  const topics = TestBed.inject(RoomTopics);
  room.Game_isMeStreaming = true;
  topics.clear();
  expect(topics.keep()).toMatchObject({ isGameStreaming: true });
  room.woke.next();
  expect(topics.keep()).toMatchObject({ isGameStreaming: false });
});

it("shows my game again when the games go on after a break in which I reloaded the page", async () => {
  const { room, socket, tell } = roomWith();
  room.ME_event = { eventName: "Games", isGamingMode: true } as typeof room.ME_event;
  room.Event_mode = EventKind.Normal;
  TestBed.inject(RoomTopics).restore({ isGameStreaming: true });
  socket.answers.startGameStreaming = "my-game";
  // Trivia must not use up the restored wish to stream; only the switch to Gaming does, and its
  // request is answered later, hence the poll.
  tell("switchEventManageChanged", { eventType: EventKind.Trivia });
  expect(room.Game_isMeStreaming).toBe(false);
  tell("switchEventManageChanged", { eventType: EventKind.Gaming });
  await expect.poll(() => room.Game_isMeStreaming).toBe(true);
});

it.each([EventKind.Gaming, EventKind.Normal])(
  "greets whoever waited in the lobby where there are games: %s",
  (mode) => {
    vi.useFakeTimers();
    const { room } = roomWith();
    room.Event_mode = mode;
    TestBed.inject(RoomTopics).applySnapshot({ wasLetIn: true });
    // Runs the wait before the greeting at once.
    vi.runOnlyPendingTimers();
    expect(room.isWelcomePopupVisible).toBe(mode === EventKind.Gaming);
    vi.useRealTimers();
  },
);
