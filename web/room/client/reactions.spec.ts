/*
 * Drives a fixture room through its own methods and through told notifications, and checks the
 * counts, turns and votes that result. An entry in socket.answers decides how a request ends,
 * while socket.asked holds what was sent.
 */
import { expect, it } from "vitest";
import { idOf, refusal, roomWith } from "../room-fixture.ts";

it("counts each hand and floats it once, whoever raises it", async () => {
  const { room, tell, socket } = roomWith("Ana");
  const floated: string[] = [];
  room.triggerFloatingReaction$.subscribe((emoji) => floated.push(emoji));
  // Both calls set the same flag. The second finds it up already, so my hand floats and counts
  // once beside Ana's.
  await Promise.all([room.raiseHand(), room.raiseHand()]);
  tell("peerRaiseHandChanged", { peerId: idOf("Ana"), mode: true });
  expect(room.raiseHandCount).toBe(2);
  expect(floated).toEqual(["✋", "✋"]);

  // The flag changes only after the room has agreed, so a refused request leaves my hand up.
  socket.answers.downHand = refusal;
  await expect(room.downHand()).rejects.toBe(refusal);
  expect(room.ME_me?.isRaiseHand).toBe(true);
  tell("lowerAllHands");
  expect(room.raiseHandCount).toBe(0);

  await room.raiseHand();
  tell("peerRaiseHandChanged", { peerId: room.ME_me?.id ?? "", mode: false }); // I am on the stage now
  expect(room.raiseHandCount).toBe(0);
});

it("tells whose hand was up first", async () => {
  const { room, me, tell, socket } = roomWith("Ana", "Bo");
  const [ana, bo] = room.PS_peers;
  tell("peerRaiseHandChanged", { peerId: idOf("Bo"), mode: true, raisedAt: 10 });
  socket.answers.raiseHand = 20;
  await room.raiseHand();
  tell("peerRaiseHandChanged", { peerId: idOf("Ana"), mode: true, raisedAt: 30 });
  expect([bo, me, ana].map((person) => person && room.turnOf(person))).toEqual([1, 2, 3]);
  // Without Bo's 10, only 20 and 30 are left, and those behind Bo move up a place.
  tell("peerRaiseHandChanged", { peerId: idOf("Bo"), mode: false });
  expect([me, ana].map((person) => person && room.turnOf(person))).toEqual([1, 2]);
});

it("never lets one person's two votes stand together", async () => {
  const { room, tell } = roomWith("Ana");
  await room.updateDownVoteStatus(true);
  await room.updateUpVoteStatus(true);
  tell("peerReactionChanged", { peerId: idOf("Ana"), reactionType: "upvote", status: true });
  tell("peerReactionChanged", { peerId: idOf("Ana"), reactionType: "downvote", status: true });
  expect([room.upVoteCount, room.downVoteCount]).toEqual([1, 1]);
  // My vote goes without a request, and Ana's down-vote stays.
  room.clearMyReactions();
  expect([room.upVoteCount, room.downVoteCount]).toEqual([0, 1]);
});

it("lowers everyone's votes only for who leads", async () => {
  const { room, me, socket } = roomWith("Ana");
  // Without the lead nothing is sent, and the call still resolves.
  await room.lowerAllUpVotes();
  expect(socket.asked).toEqual([]);
  me.isCoHost = true;
  await room.lowerAllUpVotes();
  expect(socket.asked).toEqual([["lowerAllUpVotes"]]);
});
