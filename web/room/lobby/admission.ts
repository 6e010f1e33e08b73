import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import type { RoomClient } from "../room-client.ts";

type Place = Pick<
  RoomClient,
  "GS_Groups" | "GS_myGroupId" | "GS_isMeInPanelGroup" | "Event_isBreakoutRoomEnabled" | "isTriviaRunning"
>;

/** Whether people who are let in get their own group, as mine is the stage, locked, or in a trivia game. */
export function getsOwnGroup(room: Place) {
  const mine = room.GS_Groups.find(({ id }) => id === room.GS_myGroupId);
  const isClosed = mine?.lockStatus || (room.Event_isBreakoutRoomEnabled && room.isTriviaRunning);
  return !mine || room.GS_isMeInPanelGroup || isClosed;
}

export function admit(room: RoomClient, people: readonly PeerRecord[]) {
  const peerIds = people.map(({ id }) => id);
  void (getsOwnGroup(room) ? room.addPeersApart(...peerIds) : room.addPeerToMyGroup(...peerIds));
}
