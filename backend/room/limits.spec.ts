import { afterEach, expect, it } from "vitest";
import { forHosts, usualLimits } from "../../protocol/room/message.ts";
import { startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

const message = (letters: number) => ({
  message: { id: crypto.randomUUID(), text: "ä".repeat(letters), type: "text", fileContentType: "text" },
});

it("refuses in words what is longer than its request may be, and hears what comes after it", async () => {
  rooms = await startRooms();
  const { ana, bo } = await rooms.meet();
  expect(await ana.send("raiseHand", { nothing: "x".repeat(3000) })).toMatchObject({ errorCode: "TOO_LONG" });
  expect(await ana.send("sendEveryOneMessage", message(60_000))).toMatchObject({ errorCode: "TOO_LONG" });
  expect(await ana.send("sendEveryOneMessage", message(20_000))).toMatchObject({ success: true });
  expect(await bo.hears("newEveryOneChatMessage")).toMatchObject({ message: { text: "ä".repeat(20_000) } });
});

it("lets everybody do one thing as often as people do, and hosts more often", async () => {
  rooms = await startRooms();
  const { host, ana } = await rooms.meet();
  for (const [person, most] of [
    [ana, usualLimits.times],
    [host, usualLimits.times * forHosts],
  ] as const) {
    const answers = await Promise.all(Array.from({ length: most + 5 }, () => person.send("raiseHand")));
    expect(answers.filter(({ success }) => success)).toHaveLength(most);
  }
});

it("tells everybody a long list less often than a short one", async () => {
  rooms = await startRooms();
  await rooms.meet();
  const room = rooms.runningEvents().get("100")?.room;
  const toldAt: number[] = [];
  const tellSoon = room?.soon(10, () => {
    toldAt.push(performance.now());
    room.tellAll("meetingEnded", { message: "x".repeat(1_000_000) });
  });
  while (toldAt.length < 2) {
    tellSoon?.();
    await new Promise((done) => setTimeout(done, 5));
  }
  const [first = 0, second = 0] = toldAt;
  expect(second - first, "three million letters for three pages").toBeGreaterThan(550);
});
