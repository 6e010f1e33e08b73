/*
 * Checks which requests `GroupMoves` sends for a move, and what it asks or tells on the way. The
 * room's socket has prepared answers and records the names of requests, while dialogs and toasts
 * are replaced by spies. So a test sets up groups, moves, and compares the recorded names in
 * order.
 */
import { TestBed } from "@angular/core/testing";
import { of } from "rxjs";
import { expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { TriviaService } from "../../trivia/trivia-service.ts";
import { group, idOf, roomWith } from "../room-fixture.ts";
import { GroupMoves } from "./group-moves.ts";

/**
 * Sets up a room with Ana in Other, and me in Mine or in no group. Every dialog is answered with
 * yes unless a test replaces `open`. `asked` reads the names at the time of its call, so it can be
 * used again after a further move.
 */
async function standing(inGroup: boolean, marks = {}) {
  const { room, socket } = roomWith("Ana");
  const other = group("Other", ["Ana"], marks);
  room.Event_isBreakoutRoomEnabled = true;
  room.GS_Groups = inGroup ? [other, group("Mine", ["me"])] : [other];
  room.updateGroupsDetails();
  for (const name of ["changeGroup", "joinGroup"] as const) socket.answers[name] = room.GS_Groups;
  const open = vi.spyOn(room.dialog, "open").mockImplementation(() => ({ afterClosed: () => of("yes") }) as never);
  const move = () => TestBed.inject(GroupMoves).moveTo(other);
  return { room, open, move, asked: () => socket.asked.map(([name]) => name) };
}

it.each([
  ["from my group", true, "changeGroup"],
  ["from the lobby", false, "joinGroup"],
])("moves at once %s", async (_, inGroup, request) => {
  const { move, asked } = await standing(inGroup);
  await move();
  expect(asked()).toEqual([request]);
});

it("asks at a locked group, and takes the request back", async () => {
  const { move, asked, open, room } = await standing(true, { lockStatus: true });
  await move();
  // The second move depends on this entry: with it, the same dialog offers to withdraw, and yes
  // cancels the request.
  expect(room.GS_groupsJoinRequestStatus[idOf("Other")]).toBe(true);
  await move();
  expect(asked()).toEqual(["requestToJoinGroup", "cancelJoinRequest"]);
  expect(open.mock.calls.map(([, config]) => config?.data)).toMatchObject([
    { headerMessage: "Other is locked.", yesOptionMessage: "Request to Join Group" },
    { yesOptionMessage: "Withdraw Request" },
  ]);
});

it("takes me into a group that is unlocked while I am asked", async () => {
  const { move, asked, open, room } = await standing(true, { lockStatus: true });
  open.mockImplementation(() => {
    for (const one of room.GS_Groups) one.lockStatus = false;
    return { afterClosed: () => of("yes") } as never;
  });
  await move();
  expect(asked()).toEqual(["changeGroup"]);
});

it("keeps players of a running trivia game where they are, not their host", async () => {
  const { move, asked, room } = await standing(true);
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockImplementation(() => {});
  // All three conditions are needed to hold me: a trivia event, a running game and not being a
  // host. Making me a host below lifts it, with the other two unchanged.
  room.Event_mode = EventKind.Trivia;
  TestBed.inject(TriviaService).TS_isTriviaStatus = true;
  await move();
  expect(asked()).toEqual([]);
  expect(toast).toHaveBeenCalledOnce();
  if (room.ME_me) room.ME_me.isHost = true;
  await move();
  expect(asked()).toEqual(["changeGroup"]);
});

it("says once whom I left behind, and a press leads back to them", async () => {
  const { room, socket } = roomWith("Ana", "Bo");
  const tellAbsent = vi.spyOn(TestBed.inject(ToastService), "tellAbsent").mockReturnValue();
  room.Event_isBreakoutRoomEnabled = true;
  room.GS_Groups = [group("First", ["Ana", "Bo", "me"])];
  room.updateGroupsDetails();
  const apart = [group("First", ["Ana", "Bo"]), group("Group 2", ["me"])];
  socket.answers.leaveAndCreateGroup = apart;
  socket.answers.changeGroup = [group("First", ["Ana", "Bo", "me"])];
  const moves = TestBed.inject(GroupMoves);
  await moves.startGroup();
  const told = "You are in Group 2. You hear only the people in it. Press to go back.";
  expect(tellAbsent).toHaveBeenCalledExactlyOnceWith(told, expect.any(Function));
  tellAbsent.mock.calls[0]?.[1]?.();
  await expect.poll(() => room.GS_myGroupId).toBe(idOf("First"));
  // Parts us a second time in the same room. The count stays at one, as the message is given once
  // for each room id.
  await moves.startGroup();
  expect(tellAbsent).toHaveBeenCalledOnce();
});
