import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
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
