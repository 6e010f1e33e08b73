import type { Server } from "socket.io";
import { expect, it, vi } from "vitest";
import { GroupLayout } from "../../protocol/enumerations.ts";
import { newPeerRecord } from "../../protocol/room/peer-record.ts";
import { Attendance } from "./attendance.ts";
import { type Identity, Member } from "./member.ts";
import type { RoomStore } from "./room-store.ts";
import { Room } from "./room.ts";

it("remembers who stays, however many strangers have come and gone before", () => {
  vi.useFakeTimers();
  const room = new Room("Tea", { layout: GroupLayout.Square }, {} as Server);
  const attendance = new Attendance(room, {} as RoomStore);
  const comes = (name: string) => {
    const member = new Member(newPeerRecord(name, name), { email: "", accessCode: "" } as Identity);
    room.arrived.call(member, true);
    attendance.beginStay(member);
    return member;
  };
  const strangers = Array.from({ length: 10_000 }, (_, stranger) => comes(`stranger ${String(stranger)}`));
  vi.setSystemTime(Date.now() + 1000);
  for (const stranger of strangers) room.left.call(stranger);
  comes("Ada");
  vi.useRealTimers();
  expect(attendance.list.find(({ peerName }) => peerName === "Ada")).toMatchObject({ endTime: null });
});
