import { TestBed } from "@angular/core/testing";
import type { Socket } from "socket.io-client";
import { expect, it } from "vitest";
import { RoomSocket } from "./room-socket.ts";
import { Stay } from "./stay.ts";

it.each([
  ["a line that breaks", "LOST", (line: { connected: boolean }) => (line.connected = false)],
  ["leaving", "LEFT", () => TestBed.inject(RoomSocket).close()],
])("tells what becomes of a press that %s leaves without an answer", async (_, errorCode, happens) => {
  const answer = Promise.withResolvers<never>();
  const line = { connected: true, timeout: () => ({ emitWithAck: () => answer.promise }) };
  const closed = { removeAllListeners: () => closed, disconnect: () => closed };
  const room = TestBed.inject(RoomSocket);
  room.socket = Object.assign(line, closed) as never as Socket;
  const asked = room.request("muteAllPeers");
  happens(line);
  TestBed.inject(Stay).end();
  answer.reject(new Error("socket has been disconnected"));
  await expect(asked).rejects.toMatchObject({ errorCode });
});
