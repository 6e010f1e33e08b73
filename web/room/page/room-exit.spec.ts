/*
 * Follows one room through three situations: leaving as a guest, as the only host of a locked
 * lobby, and with a second host present. The steps build on each other, as they change the same
 * room and the loss added on the way stays.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { addLoss } from "../../core/losses.ts";
import { peer, roomWith } from "../room-fixture.ts";
import { RoomExit } from "./room-exit.ts";

const dialog = () => document.querySelector("mat-dialog-container");

it("asks the last host what becomes of a locked lobby, once for all that is lost", async () => {
  const { room, me, socket } = roomWith("Ana");
  const exit = TestBed.inject(RoomExit);
  Object.assign(room, { ME_lockLobby: true });
  expect(await exit.mayLeave()).toBe(true); // as a guest
  me.isCoHost = true;
  TestBed.runInInjectionContext(() => addLoss({ text: () => "Your song will end.", asks: ["leave"] }));
  const answer = async (text: string) => {
    // Not awaited yet, because it only resolves after the click below.
    const left = exit.mayLeave();
    await expect.poll(() => dialog()?.textContent).toMatch(/You are the only host.*Your song will end\./);
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent.trim() === text)?.click();
    const isLeaving = await left;
    await expect.poll(dialog).toBeNull();
    return isLeaving;
  };
  expect(await answer("Stay")).toBe(false);
  expect(await answer("Leave")).toBe(true);
  expect(socket.asked).toEqual([]);
  expect(await answer("Open the lobby and leave")).toBe(true);
  expect(socket.asked).toEqual([["updateLockLobbyStatus", false]]);

  // Locked again, so that only the second host makes the difference: the plain question comes,
  // without the offer to open the lobby.
  room.ME_lockLobby = true;
  room.PS_peers = [peer("Ana", { isCoHost: true })];
  void exit.mayLeave();
  await expect.poll(() => dialog()?.textContent).toContain("Your song will end. Leave the event?");
});
