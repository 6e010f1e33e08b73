import { expect, it, vi } from "vitest";
import { refusal, roomWith } from "./room-fixture.ts";

it("enters with the passcode that holds now, whatever an old link says", async () => {
  const { room, socket } = roomWith();
  const open = vi.spyOn(socket, "open").mockImplementation(() => {
    throw refusal;
  });
  const event = { layout: "square", eventNumber: "100", eventPass: "new" } as const;
  await expect(room.init({ event, displayName: "Me", isNewEvent: true, passcode: "old" })).rejects.toBe(refusal);
  expect(open.mock.lastCall?.[1]).toMatchObject({ passcode: "new" });
});
