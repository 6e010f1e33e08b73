/*
 * Sets up a room for tests without a server: a real `RoomClient` works with a socket that notes
 * each request and answers from a table. `roomWith` joins them through Angular's test injector and
 * returns the client, the local peer, the socket and `tell`, which hands a notification straight
 * to `RoomTopics`. A test fills `answers` before a request and reads `asked` after it. Records and
 * members are linked by `idOf`, so a test can speak of people by name.
 */
import { Service } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { newPeerRecord, type PeerRecord } from "../../protocol/room/peer-record.ts";
import type { NotificationData, NotificationName, RequestName } from "../../protocol/room/room.ts";
import { RoomError } from "../core/rest/remote.ts";
import { RoomClient } from "./room-client.ts";
import { LocalPeer } from "./client/local-peer.ts";
import { RoomSocket } from "./client/room-socket.ts";
import { RoomTopics } from "./client/room-topics.ts";

/** Replaces the room: answers as told, and remembers requests. */
@Service()
class FakeSocket extends RoomSocket {
  readonly asked: [name: string, payload?: unknown][] = [];
  /** Answers by request. An error refuses it. Without an entry it succeeds. */
  readonly answers: Partial<Record<RequestName, unknown>> = {};

  override async requestWhole(name: RequestName, ...payload: unknown[]): Promise<never> {
    // Noted before the first wait, so a test finds the request right after the call, even if it is
    // refused.
    this.asked.push([name, ...payload] as [string, unknown?]);
    await Promise.resolve();
    const answer = this.answers[name];
    if (answer instanceof Error) throw answer;
    return { data: answer } as never;
  }
}

/** A room client in a room with these people. */
export function roomWith(...names: string[]) {
  // Has to come before the first `inject`, as TestBed can't be configured once its injector
  // exists. So a test calls `roomWith` once, and before it creates a component.
  TestBed.configureTestingModule({ providers: [{ provide: RoomSocket, useClass: FakeSocket }] });
  const room = TestBed.inject(RoomClient);
  const socket = TestBed.inject(RoomSocket) as FakeSocket;
  const me = (room.ME_me = new LocalPeer(idOf("me"), "Me"));
  room.status = "connected";
  room.PS_peers = names.map((name) => peer(name));
  const tell = <N extends NotificationName>(name: N, data?: NotificationData<N>) =>
    TestBed.inject(RoomTopics).notify(name, data);
  return { room, me, socket, tell };
}

export const refusal = new RoomError("Not now");
/**
 * "Ana" becomes "ana00000". Longer names than eight characters stay whole, and names that differ
 * only in case share an id.
 */
export const idOf = (name: string) => name.toLowerCase().padEnd(8, "0");

export const peer = (name: string, marks: Partial<PeerRecord> = {}): PeerRecord => ({
  ...newPeerRecord(idOf(name), name),
  ...marks,
});

export const group = (name: string, members: string[], marks: Partial<GroupRecord> = {}): GroupRecord => ({
  id: idOf(name),
  name,
  peers: members.map(idOf),
  lockStatus: false,
  isAnonymous: false,
  isPanelGroup: false,
  ...marks,
});
