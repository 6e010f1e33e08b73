import { randomBytes } from "node:crypto";
import { setTimeout } from "node:timers/promises";
import { Worker } from "node:worker_threads";
import { demoEventNumber } from "../protocol/demo-event.ts";
import { ProducerKind } from "../protocol/enumerations.ts";
import { roomRequests } from "../protocol/room/room.ts";
import { type Backend, processorWaitOf } from "./backend.ts";
import type { CallFlood } from "./call-flood.ts";
import { crowd, Extra } from "./crowd.ts";
import type { Flood } from "./flood.ts";
import type { FullHouse } from "./full-house.ts";
import { MediaCrowd, takePart } from "./media/media-crowd.ts";
import { control, createMeeting, join, seesAndHears, start, withCamera } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { newAccount } from "./visitors.ts";

test("a back end that stands still for a while costs no word, no picture and no voice", async ({
  person,
  visitor,
  backend,
}) => {
  const ana = await person("Ana Lopez");
  const [bo, cy] = [await visitor(), await visitor()];
  const meeting = await createMeeting(ana);
  await start(ana, meeting, withCamera);
  await join(bo, meeting, "Bo Berg", withCamera);
  await join(cy, meeting, "Cy Cox", withCamera);
  const people = [ana, bo, cy];
  for (const page of people) await control(page, /^Messages/).click();
  const write = async (text: string) => {
    for (const [index, page] of people.entries()) {
      await page.getByRole("textbox", { name: "Message everyone" }).fill(`${text} ${String(index)}`);
      await page.keyboard.press("Enter");
    }
  };

  await backend.pause(async () => {
    await write("During");
    await Promise.all(people.map((page) => expect(page.getByText("The event doesn't answer.")).toBeVisible()));
  });
  await write("After");

  await seesAndHears(ana, "Bo Berg", "Cy Cox");
  await seesAndHears(bo, "Ana", "Cy Cox");
  await seesAndHears(cy, "Ana", "Bo Berg");
  for (const page of people)
    for (const text of ["During", "After"])
      for (const index of people.keys())
        await expect(page.getByRole("log").getByText(`${text} ${String(index)}`, { exact: true })).toHaveCount(1);
});

test("a guest who sends nonsense disturbs nobody", async ({ person, visitor, backend }) => {
  const ana = await person("Ana Lopez");
  const meeting = await createMeeting(ana);
  await start(ana, meeting, withCamera);
  const guest = await Extra.join(backend.url, meeting, 0);

  const media = await guest.connectMedia();
  const codec = { mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 };
  const deep = "[".repeat(200_000) + "]".repeat(200_000);
  const camera = (parameters: object) => ({
    transportId: media.transportId,
    kind: "video",
    rtpParameters: { codecs: [{ ...codec, parameters }], encodings: [{ ssrc: 1 }] },
    appData: { sourceType: "webcam" },
  });
  guest.write("produce", JSON.stringify(camera({ x: "deep" })).replace('"deep"', deep));
  for (const parameters of [{ x: "1\r\nm=video 9 nonsense" }, { "x\r\nm=": 1 }])
    expect(await guest.send("produce", camera(parameters))).toMatchObject({ errorCode: "MALFORMED" });
  expect(await guest.send("produce", camera({ "profile-level-id": "nonsense", x: "a=b;c" }))).toMatchObject({
    success: true,
  });

  for (const name of Object.keys(roomRequests)) {
    guest.write(name, deep);
    for (const payload of ["\r\n".repeat(1000), { peerId: ["extra000"], id: {} }])
      guest.write(name, JSON.stringify(payload));
  }
  for (let length = 0; length < 200; length += 10) await media.client.send(randomBytes(length));
  media.close();

  const bo = await visitor();
  await join(bo, meeting, "Bo Berg", withCamera);
  await seesAndHears(bo, "Ana");
  await seesAndHears(ana, "Bo Berg");
});

test(
  "no meeting waits while another one is sent all that it may be sent",
  { tag: "@alone" },
  async ({ person, backend }) => {
    await backend.restart({ NODE_OPTIONS: "--max-old-space-size=128" });
    const ana = await person("Ana Lopez");
    const token = (await ana.evaluate(() => localStorage.getItem("jwt"))) ?? "";
    const kinds = [{}, { isWebinarMode: true }, { isTriviaMode: true }];
    const meetings = await Promise.all(kinds.map((kind) => createMeeting(ana, kind)));
    const other = await Extra.join(backend.url, await createMeeting(ana), 1, token);

    const flood = { url: backend.url, token, meetings };
    expect(await lateAnswers(backend, other, "flood.ts", flood, 500)).toEqual({});
  },
);

test("no meeting waits while every call is sent all that it takes", { tag: "@alone" }, async ({ person, backend }) => {
  await backend.restart({ NODE_OPTIONS: "--max-old-space-size=256" });
  const ana = await person("Ana Lopez");
  const host = await ana.evaluate(() => localStorage.getItem("jwt"));
  const other = await Extra.join(backend.url, await createMeeting(ana), 1, host);
  const token = await newAccount(backend, "Bo Berg");
  const call = async (path: string, body: object) => {
    const sent = { method: "POST", headers: { authorization: token }, body: JSON.stringify(body) };
    return (await (await fetch(backend.url + path, sent)).json()) as { event: CallFlood["event"] };
  };
  const times = { startTime: Date.now(), endTime: Date.now() + 3_600_000 };
  const webinar = { eventName: "Flood", eventNumber: "Flood1", isWebinarMode: true, isPaid: true, ...times };
  const { event } = await call("/event/createEvent", { event: webinar });

  // Only what did it three times counts as the cause.
  let late: string[] | undefined;
  for (let round = 0; round < 3 && late?.length !== 0; round++) {
    const flood: CallFlood = { url: backend.url, token, event, ...(late && { only: late }) };
    late = Object.keys(await lateAnswers(backend, other, "call-flood.ts", flood, 300));
  }
  expect(late).toEqual([]);
});

test(
  "no meeting waits while an account has stored and kept all that it may, and deletes itself",
  { tag: "@alone" },
  async ({ person, backend }) => {
    await backend.restart({ NODE_OPTIONS: "--max-old-space-size=256" });
    const ana = await person("Ana Lopez");
    const host = await ana.evaluate(() => localStorage.getItem("jwt"));
    const other = await Extra.join(backend.url, await createMeeting(ana), 1, host);
    const house = { url: backend.url, token: await newAccount(backend, "Bo Berg") };
    expect(await lateAnswers(backend, other, "full-house.ts", house, 300)).toEqual({});
  },
);

test(
  "21 people with cameras in the demo meeting leave others their pictures, and answers in time",
  { tag: "@alone" },
  async ({ person, visitor, backend }) => {
    const demo = { eventNumber: demoEventNumber, passcode: "", link: "" };
    const people = await crowd(backend.url, demo, 21);
    const media = new MediaCrowd();
    for (const one of people) await takePart(one);
    for (const one of people) await media.send(one, [ProducerKind.Webcam]);
    for (const one of people) await media.connect(one, "recv");
    let refused = 0;
    for (const me of people)
      for (const { id: peerId } of people) {
        if (peerId === me.id) continue;
        const answer = await me.send("connectConsumer", { peerId, connectionType: ProducerKind.Webcam });
        if (answer.success) await me.send("resumeConsumer", { consumerId: (answer.data as { id: string }).id });
        else refused++;
      }
    expect(refused > 0, "the small engine doesn't take them all").toBe(process.env["VIMO_MEDIA"] !== "native");

    const [ana, bo] = [await person("Ana Lopez"), await visitor()];
    const meeting = await createMeeting(ana);
    await start(ana, meeting, withCamera);
    await join(bo, meeting, "Bo Berg", withCamera);
    await seesAndHears(ana, "Bo Berg");
    await seesAndHears(bo, "Ana");
    const other = await Extra.join(backend.url, meeting, 99);
    for (let time = 0; time < 20; time++) {
      const inLine = () => backend.processorWait() + processorWaitOf(process.pid);
      const [asked, before] = [performance.now(), inLine()];
      await other.ask("getServerTime");
      expect(performance.now() - asked - (inLine() - before)).toBeLessThan(300);
      await setTimeout(100);
    }
    await media.end();
  },
);

/**
 * What a flood sent while somebody else waited longer than `most` milliseconds for the time, and how long. Time in
 * which they or the back end waited for a processor doesn't count, as on a busy machine everybody does.
 */
async function lateAnswers(
  backend: Backend,
  other: Extra,
  file: string,
  workerData: Flood | CallFlood | FullHouse,
  most: number,
) {
  const flood = new Worker(new URL(file, import.meta.url), { workerData });
  let sent: string | null = "joining";
  flood.on("message", (name: string | null) => (sent = name));
  const late: Record<string, string> = {};
  while (sent !== null) {
    const inLine = () => backend.processorWait() + processorWaitOf(process.pid);
    const [name, asked, before] = [sent, performance.now(), inLine()];
    const isAnswered = await other.ask("getServerTime").then(Boolean, () => false);
    const waited = performance.now() - asked - (inLine() - before);
    if (!isAnswered || waited > most) late[name] = isAnswered ? `${waited.toFixed(0)} ms` : "no answer any more";
    if (!isAnswered) break;
    await setTimeout(50);
  }
  await flood.terminate();
  return late;
}
