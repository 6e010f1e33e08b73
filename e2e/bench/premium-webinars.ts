import type { Page } from "@playwright/test";
import { inWorld } from "../visitors.ts";

const count = 200;
/** As many as a host may make in an hour. A back end that starts anew counts anew. */
const atOnce = 100;
const page = JSON.stringify({ blocks: [{ id: "a", type: "html", data: { html: "x".repeat(120_000) } }] });
const mails = JSON.stringify({ subject: "x".repeat(80_000) });

/** Repeats a call of the signed-in page and returns its median time in milliseconds, and the bytes of the reply. */
const timeOf = (host: Page, path: string, body: object) =>
  host.evaluate(
    async ([address, sent]) => {
      const headers = { authorization: localStorage.getItem("jwt") ?? "" };
      const times: number[] = [];
      let bytes = 0;
      for (let turn = 0; turn < 15; turn++) {
        const started = performance.now();
        const answer = await fetch(address, { method: "POST", headers, body: sent });
        if (!answer.ok) throw new Error(await answer.text());
        bytes = (await answer.arrayBuffer()).byteLength;
        times.push(performance.now() - started);
      }
      times.sort((one, other) => one - other);
      return { time: times[7] ?? NaN, bytes };
    },
    [path, JSON.stringify(body)] as const,
  );

/** Makes webinars in the host's name, numbered from `from` on. */
const make = (host: Page, from: number, documents: object) =>
  host.evaluate(
    async ([first, wanted, texts]) => {
      const headers = { authorization: localStorage.getItem("jwt") ?? "" };
      const call = async (path: string, event: object) => {
        const answer = await fetch(`/event/${path}`, { method: "POST", headers, body: JSON.stringify({ event }) });
        return ((await answer.json()) as { event: { eventId: number } }).event.eventId;
      };
      for (let number = first; number < first + wanted; number++) {
        const startTime = Date.now() + number * 60_000;
        const webinar = {
          eventName: `Webinar ${String(number)}`,
          eventNumber: `PW${String(number)}`,
          startTime,
          endTime: startTime + 3_600_000,
          isWebinarMode: true,
          isPaid: true,
        };
        const eventId = await call("createEvent", webinar);
        await call("updateWebinarEventById", { ...webinar, eventId, ...texts });
      }
    },
    [from, atOnce, documents] as const,
  );

const lists = {
  getMyEvents: {},
  getOnlyMyEvents: { startTime: 0 },
  getEventsByName: { name: "webinar" },
  getCalendarDots: { data: { startTime: 0, endTime: 9e12 } },
};

/** How long a host with many webinars waits, whose pages and mails are long, and how much guests are told of one. */
export async function measure() {
  const measured = async (documents: object) =>
    inWorld(async ({ backend, host }) => {
      for (let made = 0; made < count; made += atOnce) {
        await backend.restart({});
        await make(host, made, documents);
      }
      const times: number[] = [];
      for (const [name, body] of Object.entries(lists)) times.push((await timeOf(host, `/event/${name}`, body)).time);
      const door = await timeOf(host, "/event/roomJoinVerify", { eventnumber: "PW7" });
      return { slowest: Math.max(...times), door: door.bytes };
    });
  const short = await measured({ registrationPageConfig: "{}" });
  const long = await measured({ registrationPageConfig: page, emailSectionConfig: mails });
  const milliseconds = (time: number) => `${time.toFixed(0)} ms`;
  return [
    { name: `${String(count)} webinars, short pages and mails: slowest list`, value: milliseconds(short.slowest) },
    { name: `${String(count)} webinars, 200 KB of them each: slowest list`, value: milliseconds(long.slowest) },
    { name: "What the door of such a webinar tells", value: `${(long.door / 1000).toFixed(1)} KB` },
  ];
}
