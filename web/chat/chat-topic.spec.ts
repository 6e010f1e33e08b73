import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { RoomError } from "../core/rest/remote.ts";
import { idOf, roomWith } from "../room/room-fixture.ts";
import { ChatService } from "./chat-service.ts";

it("keeps what is written on the way back into the room, and sends it from there", async () => {
  const { room, socket } = roomWith("Ana");
  const write = (text: string) =>
    room.sendChatMessage({ channel: "EveryOne" }, { text, type: "text", fileContentType: "" });
  socket.answers.sendEveryOneMessage = new RoomError("Join the event first.", "NOT_JOINED");
  await write("one");
  room.status = "reconnecting";
  await write("two");
  expect(room.unsentMessages).toHaveLength(2);

  socket.answers.sendEveryOneMessage = { sentAt: 1 };
  room.status = "connected";
  room.entered.next();
  await expect.poll(() => room.unsentMessages).toEqual([]);
  expect(socket.asked.slice(-2)).toMatchObject([
    ["sendEveryOneMessage", { message: { text: "one" } }],
    ["sendEveryOneMessage", { message: { text: "two" } }],
  ]);
});

it("gives back what was written for one group when its writer is in another by then", async () => {
  const { room, socket } = roomWith("Ana");
  room.GS_myGroupId = idOf("one");
  room.status = "reconnecting";
  await room.sendChatMessage({ channel: "GroupOne" }, { text: "Among us", type: "text", fileContentType: "" });
  room.GS_myGroupId = idOf("two");
  room.status = "connected";
  room.entered.next();
  await expect.poll(() => room.unsentMessages).toEqual([]);
  expect(socket.asked).toEqual([]);
  expect(TestBed.inject(ChatService).draftOf({ channel: "GroupOne" }).text).toBe("Among us");
});
