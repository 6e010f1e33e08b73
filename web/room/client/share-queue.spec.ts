/*
 * Runs one room through a sequence of shares, group moves and local hiding, where each expectation
 * builds on the queue order that earlier reads stored.
 */
import { expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { group, idOf, roomWith } from "../room-fixture.ts";

it("shows large, in ordinary meetings, which of my group's screens came first or was put first", () => {
  const { room, me } = roomWith("Ana", "Bo");
  const [ana, bo] = [idOf("Ana"), idOf("Bo")];
  const stand = (...groups: string[][]) => {
    room.GS_Groups = groups.map((members, index) => group(`group${String(index)}`, members));
    room.updateGroupsDetails();
  };
  const shown = () => room.ME_shareScreenPeerList.map(({ peerId }) => peerId);
  stand(["me", "Ana", "Bo"]);
  const screen = { getSettings: () => ({}) } as MediaStreamTrack;
  room.PS_peersSScreenTracks[bo] = screen;
  // This read also stores Bo at the head of the queue; without it, the next list would start with
  // me, then Ana, then Bo.
  expect(room.ME_fullShareScreenPeerId).toBe(bo);
  room.PS_peersSScreenTracks = { [ana]: screen, [bo]: screen };
  room.ME_secondVideoTrack = screen;
  expect(shown()).toEqual([bo, me.id, ana]);
  room.addPeerToStartInShareScreenQueueList({ peerId: ana, videoTrack: screen });
  expect(shown()).toEqual([ana, bo, me.id]);

  stand(["me", "Bo"], ["Ana"]);
  expect(shown(), "Ana has gone into another group").toEqual([bo, me.id]);
  room.disablePeerVideoLocally(bo);
  expect(shown(), "I don't want to see Bo").toEqual([me.id]);
  room.enablePeerVideoLocally(bo);
  stand(["me", "Bo", "Ana"]);
  // The reads above dropped Ana and Bo while they were filtered out, so both rejoin behind me, in
  // the track record's key order.
  expect(shown()).toEqual([me.id, ana, bo]);
  room.Event_mode = EventKind.Conference;
  expect(shown()).toEqual([]);
});
