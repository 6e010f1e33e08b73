/*
 * Tries `Attendance` without a server or a store, by calling the room's `arrived` and `left` hooks
 * directly, and tries the merging of visits by `visitsByPerson` on handmade ones. The empty store
 * is enough because these events have no `eventId`, without which nothing is kept.
 */
import type { Server } from "socket.io";
import { expect, it, vi } from "vitest";
import { GroupLayout } from "../../protocol/enumerations.ts";
import { newPeerRecord } from "../../protocol/room/peer-record.ts";
import { Attendance } from "./attendance.ts";
import { type Identity, Member } from "./member.ts";
import { type Visit, visitsByPerson } from "./occurrence.ts";
import type { RoomStore } from "./room-store.ts";
import { Room } from "./room.ts";

it("remembers who stays, however many strangers have come and gone before", () => {
  // Stops the clock, so that the strangers' stays all have the same length.
  vi.useFakeTimers();
  const room = new Room("Tea", { layout: GroupLayout.Square }, {} as Server);
  const attendance = new Attendance(room, {} as RoomStore);
  const comes = (name: string) => {
    const member = new Member(newPeerRecord(name, name), {
      email: "",
      accessCode: "",
      userId: null,
      secretHash: name,
    } as Identity);
    room.arrived.call(member, true);
    attendance.beginStay(member);
    return member;
  };
  // As many as `mostVisits`, so that the next visit has to push one out.
  const strangers = Array.from({ length: 10_000 }, (_, stranger) => comes(`stranger ${String(stranger)}`));
  // Each stranger's stay is now 1000 ms long. Ada's visit starts with no stay, a length of 0, so
  // she would be the one forgotten if room were made after adding her.
  vi.setSystemTime(Date.now() + 1000);
  for (const stranger of strangers) room.left.call(stranger);
  comes("Ada");
  // Before the check, so that a failure doesn't leave the clock stopped for other tests.
  vi.useRealTimers();
  expect(attendance.list.find(({ peerName }) => peerName === "Ada")).toMatchObject({ endTime: null });
});

it("lists a guest who has signed in meanwhile by their account", () => {
  const attendance = new Attendance(new Room("Tea", { layout: GroupLayout.Square }, {} as Server), {} as RoomStore);
  const identity = { email: "", accessCode: "", userId: null, secretHash: "window" } as Identity;
  const ada = new Member(newPeerRecord("ada", "Ada"), identity);
  // Makes the visit while the address is still empty; signing in then fills it.
  attendance.visitOf(ada);
  ada.identity = { ...identity, email: "ada@vimo.test", userId: 1 };
  ada.personKey = "ada@vimo.test";
  expect(attendance.visitOf(ada)).toMatchObject({ email: "ada@vimo.test", personKey: "ada@vimo.test" });
  // Back to a guest: the visit has an address by now, so it isn't overwritten with the empty one.
  ada.identity = identity;
  expect(attendance.visitOf(ada), "without their session").toMatchObject({ email: "ada@vimo.test" });
});

it("counts each person once, and their time on two devices at once as well", () => {
  // The id joins name and first arrival, which keeps the two visits of Di apart.
  const page = (peerName: string, marks: Partial<Visit>, ...stays: [from: number, to: number | null][]): Visit => ({
    peerId: `${peerName} ${String(stays[0]?.[0])}`,
    peerName,
    personKey: "",
    secretHash: "",
    email: "",
    accessCode: "",
    stays: stays.map(([from, to]) => ({ from, to })),
    isHost: false,
    isCoHost: false,
    isWebinarPresenter: false,
    isKickedOut: false,
    totalHandRaised: 1,
    ...marks,
  });
  const byAccount = { personKey: "ada@vimo.test" };
  // Bo and Cy share a window, so their names have to tell them apart.
  const byWindow = { personKey: "window", secretHash: "window" };
  const people = visitsByPerson([
    page("Ada", { ...byAccount, isCoHost: true }, [10, 20], [50, 60]),
    page("Ada's phone", byAccount, [15, 30], [55, null]),
    page("Bo", byWindow, [10, 20]),
    page("Cy", byWindow, [30, 40]),
    page("Bo", byWindow, [50, 60]),
    page("Di", {}, [10, 20]),
    page("Di", {}, [11, 20]),
  ]);
  const [ada] = people;
  // The later name wins, a role from either device stays, and the raised hands add up: 1 + 1.
  expect(ada).toMatchObject({ peerName: "Ada's phone", isCoHost: true, totalHandRaised: 2 });
  // Overlapping stays melt together: 10–20 and 15–30 give 10–30, while 50–60 and the open one from
  // 55 give an open one from 50. Without any key, the two visits of Di stay two people.
  expect(people.map(({ peerName, stays }) => [peerName, ...stays.map(({ from, to }) => [from, to])])).toEqual([
    ["Ada's phone", [10, 30], [50, null]],
    ["Bo", [10, 20], [50, 60]],
    ["Cy", [30, 40]],
    ["Di", [10, 20]],
    ["Di", [11, 20]],
  ]);
});
