import { expect, it } from "vitest";
import { roomWith } from "../room/room-fixture.ts";

it("keeps the access that a leader gives while I ask for it", async () => {
  const { room, me, tell } = roomWith();
  const asked = room.boardAccessRequest();
  tell("boardAllow", { id: me.id, value: "access" });
  await asked;
  expect(room.mayDrawOnBoard).toBe(true);
});
