import type { Page } from "@playwright/test";
import type { WbObject } from "../../protocol/room/whiteboard.ts";
import { crowd, Extra } from "../crowd.ts";
import { createMeeting, enterDeviceCheck, type Meeting } from "../meeting.ts";
import { inWorld } from "../visitors.ts";
import { workOf } from "../page-work.ts";

const objects = 10_000;
const seconds = 5;
const recordsPerSecond = 20;

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));
const round = (value: number) => Math.round(value * 10_000) / 10_000;

function stroke(number: number, points = 40): WbObject {
  const [x, y] = [Math.random() * 0.9, Math.random() * 0.9];
  const way = Array.from({ length: points }, (_, step) => [round(x + step / 1000), round(y + Math.sin(step / 5) / 50)]);
  const id = `pencil${String(number)}-${number.toString(16).padStart(8, "0")}`;
  const look = { pencilColor: "#414BB2", pencilThickness: 4 };
  return { type: "pencil", id, objDrawDragTypingResize: "draw", points: way.flat(), ...look };
}

/** Draws a line for some seconds, as a hand does. */
async function draw(extra: Extra, number: number, sent: (id: string, from: number) => void = () => {}) {
  const { id, ...first } = stroke(number, 2);
  await extra.ask("shareWbData", { ...first, id } as WbObject);
  const started = performance.now();
  for (let record = 0; record < recordsPerSecond * seconds; record++) {
    const points = Array.from({ length: 6 }, () => round(Math.random()));
    const from = 2 + 3 * record;
    sent(id, from);
    void extra.ask("shareWbData", { type: "pencil", id, objDrawDragTypingResize: "move", from, points });
    await pause(Math.max(0, started + ((record + 1) * 1000) / recordsPerSecond - performance.now()));
  }
}

/** A board that the host's account opened, with co-hosts who may draw. */
async function openBoard(url: string, meeting: Meeting, host: Page, people: number, drawers: number) {
  const token = await host.evaluate(() => localStorage.getItem("jwt"));
  const leader = await Extra.join(url, meeting, 999, token);
  const others = await crowd(url, meeting, people - 1);
  await leader.ask("boardHostAccess", { id: leader.id, value: true });
  for (const extra of others.slice(0, drawers)) await leader.ask("makeCoHost", { peerId: extra.id });
  return { leader, others, drawing: others.slice(0, drawers) };
}

export const measure = async () => [...(await fullBoard()), ...(await manyWatch())];

/** A page with thousands of objects while twenty people draw. */
const fullBoard = () =>
  inWorld(async ({ backend, host, visitor }) => {
    const meeting = await createMeeting(host);
    const { leader, drawing } = await openBoard(backend.url, meeting, host, 22, 20);
    for (let number = 1; number <= objects; number += 250)
      await leader.ask("shareBwbFileData", {
        data: Array.from({ length: 250 }, (_, index) => stroke(number + index)),
        img: [],
      });
    const late = await visitor();
    await enterDeviceCheck(late, meeting, "Late");
    const waited = late.evaluate(
      (all) =>
        new Promise<number>((done) => {
          let joined = 0;
          const look = () => {
            if (!joined && document.querySelector("controlbar")) joined = performance.now();
            if (document.querySelectorAll("#svg path").length >= all) done(performance.now() - joined);
            else requestAnimationFrame(look);
          };
          look();
        }),
      objects,
    );
    await late.getByRole("button", { name: "Join event", exact: true }).click();
    const latecomer = await waited;

    const work = await workOf(late);
    const before = await work();
    await Promise.all(drawing.map((extra, index) => draw(extra, 20_000 + index)));
    const perFrame = ((await work()) - before) / (60 * seconds);
    return [
      {
        name: `Board with ${String(objects)} strokes, from joining until all are drawn`,
        value: `${(latecomer / 1000).toFixed(1)} s`,
      },
      { name: "The same while 20 people draw, work for each frame", value: `${perFrame.toFixed(1)} ms` },
    ];
  });

/** What the back end does for a large audience while a few draw. */
const manyWatch = () =>
  inWorld(async ({ backend, host }) => {
    const meeting = await createMeeting(host);
    const { others, drawing } = await openBoard(backend.url, meeting, host, 300, 3);
    const delays: number[] = [];
    const sentAt = new Map<string, number>();
    const sent = (id: string, from: number) => sentAt.set(`${id} ${String(from)}`, performance.now());
    for (const extra of others) {
      await extra.ask("fetchAllWBData", 0);
      extra.hear("newWbData", ({ entries }) => {
        for (const entry of entries) {
          if (!("record" in entry) || !("from" in entry.record)) continue;
          const time = sentAt.get(`${entry.record.id} ${String(entry.record.from)}`);
          if (time) delays.push(performance.now() - time);
        }
      });
    }
    const before = backend.processorTime();
    await Promise.all(drawing.map((extra, index) => draw(extra, 1 + index, sent)));
    const used = (backend.processorTime() - before) / seconds;
    const late = delays.sort((a, b) => a - b)[Math.floor(delays.length * 0.95)] ?? NaN;
    return [
      { name: "3 people draw, 300 watch: hand to screen, 95 %", value: `${late.toFixed(0)} ms` },
      { name: "The same, the back end's part of a core", value: `${(used * 100).toFixed(0)} %` },
    ];
  });
