/*
 * Checks two places where the order of the room's messages matters to the board: an access that
 * overtakes the request for it, and a side panel that may have to give way when a board opens.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { SidePanel } from "../room/client/side-panel.ts";
import { refusal, roomWith } from "../room/room-fixture.ts";

it("keeps the access that a leader gives while I ask for it", async () => {
  const { room, me, tell } = roomWith();
  const asked = room.boardAccessRequest();
  // Told before the request is awaited, so the access is there when boardAccessRequest goes on.
  tell("boardAllow", { id: me.id, value: "access" });
  await asked;
  expect(room.mayDrawOnBoard).toBe(true);
});

it.each([
  ["closes a match's score card for a board that it would cover", 390, false, null],
  ["leaves it beside the board", 1280, false, "scorecard"],
  ["leaves it for marks on the film", 390, true, "scorecard"],
])("%s", (_, roomWidth, isTransparent, shown) => {
  const { socket, tell } = roomWith();
  socket.answers.fetchAllWBData = refusal;
  const panel = TestBed.inject(SidePanel);
  panel.roomWidth = roomWidth;
  panel.show("scorecard");
  // Comes before the opening, which reads it to decide whether the panel goes.
  tell("startStopTransparentWb", isTransparent);
  tell("boardHostAccess", { id: "host0000", value: true });
  expect(panel.shown).toBe(shown);
});
