/*
 * Checks who is pushed out of the full list of speakers, and how arrivals are ordered, in a room
 * built by the fixture.
 */
import { expect, it } from "vitest";
import { peer, roomWith } from "../room-fixture.ts";

it("names the three loudest who speak", () => {
  const { room } = roomWith();
  const speakers = () => Object.keys(room.ME_speakingPeer).join("");
  for (const [id, level] of [
    ["a", 4],
    ["b", 2],
    ["c", 6],
  ] as const)
    room.updateSpeakingPeerList(id, id, level);
  room.updateSpeakingPeerList("b", "b", 3);
  expect(speakers(), "a new level of who is listed pushes nobody out").toBe("abc");
  // The quietest listed is now b at 3, so d at 2 stays out; at 5 it takes b's place.
  room.updateSpeakingPeerList("d", "d", 2);
  expect(speakers()).toBe("abc");
  room.updateSpeakingPeerList("d", "d", 5);
  expect(speakers()).toBe("acd");
  room.updateSpeakingPeerList("a", "a", 0);
  expect(room.ME_speakingPeerCount).toBe(2);
});

it("shows the host first, also when they are back", () => {
  const { room, tell } = roomWith("Ana", "Bo");
  tell("newPeer", peer("Host", { isHost: true }));
  // Cy is simply appended, as only an arriving leader causes a sort.
  tell("newPeer", peer("Cy"));
  expect(room.PS_peers.map(({ displayName }) => displayName)).toEqual(["Host", "Ana", "Bo", "Cy"]);
});
