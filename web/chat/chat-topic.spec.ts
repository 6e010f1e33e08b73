import { expect, it } from "vitest";
import { RoomError } from "../core/rest/remote.ts";
import { roomWith } from "../room/room-fixture.ts";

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
