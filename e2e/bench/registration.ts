import { gzipSync } from "node:zlib";
import type { Page } from "@playwright/test";
import { feelPulse } from "../pulse.ts";
import { block, publishWebinar } from "../registration-page.ts";
import { inWorld } from "../visitors.ts";

const people = 1000;
const seats = 10;
const blocks = 200;
/** From the first press to the last. */
const span = 10_000;

/** Everybody wants the last seats of a webinar; its page, and how its builder does with many blocks. */
export const measure = () =>
  inWorld(async ({ backend: { url }, host, visitor }) => {
    const many = Array.from({ length: blocks }, (_, place) =>
      block(
        `b${String(place)}`,
        "text",
        { content: "Words" },
        (place % 5) * 210,
        700 + 60 * Math.floor(place / 5),
        200,
        50,
      ),
    );
    const { meeting, eventid } = await publishWebinar(host, { ticketQuantity: seats }, many);
    const longestPause = feelPulse(url);
    const answered: number[] = [];
    const outcomes = await Promise.all(
      Array.from({ length: people }, async (_, place) => {
        await new Promise((due) => setTimeout(due, (place * span) / people));
        const asked = performance.now();
        const { status } = await fetch(`${url}/webinar/register`, {
          method: "POST",
          headers: { "x-forwarded-for": `10.0.${String(place >> 6)}.1` },
          body: JSON.stringify({
            eventid,
            responses: { "Full Name": "Nora", email: `p${String(place)}@example.com` },
          }),
        });
        answered.push(performance.now() - asked);
        return status;
      }),
    );
    const registered = outcomes.filter((status) => status === 200).length;

    const signIn = await weigh(await visitor(), "/login");
    const page = await weigh(await visitor(), `/join-paid-event/${meeting.eventNumber}`);
    await host.goto(`/paid-webinar/manage/${String(eventid)}?tab=registration`);
    const { drag, undo } = await build(host);
    return [
      { name: `Last ${String(seats)} seats, wanted by ${String(people)}: registered`, value: String(registered) },
      { name: "Registrations answered, 95 %", value: `${percentile(answered).toFixed(0)} ms` },
      { name: "Longest pause of the back end meanwhile", value: `${(await longestPause()).toFixed(0)} ms` },
      { name: "Registration page, more than the sign-in page", value: `${((page - signIn) / 1024).toFixed(0)} KB` },
      { name: `A dragged block among ${String(blocks)}, next picture, 95 %`, value: `${drag.toFixed(0)} ms` },
      { name: "Undo there", value: `${undo.toFixed(0)} ms` },
    ];
  });

async function build(host: Page) {
  const title = host.locator("#block-event_name_text");
  await title.waitFor();
  const { x, y } = (await title.boundingBox()) ?? { x: 0, y: 0 };
  await host.mouse.move(x + 20, y + 10);
  await host.mouse.down();
  const pictures = host.evaluate(async () => {
    const times: number[] = [];
    let last = performance.now();
    while (times.length < 90) {
      const now = await new Promise<number>((drawn) => requestAnimationFrame(drawn));
      times.push(now - last);
      last = now;
    }
    return times;
  });
  for (let step = 0; step < 60; step++) await host.mouse.move(x + 20 + step, y + 10 + step);
  const drag = percentile(await pictures);
  await host.mouse.up();
  const undo = await host.evaluate(async () => {
    const pressed = performance.now();
    document.dispatchEvent(new KeyboardEvent("keydown", { key: "z", ctrlKey: true, bubbles: true }));
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return performance.now() - pressed;
  });
  return { drag, undo };
}

const percentile = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length * 0.95)] ?? 0;

/** Scripts and styles of a page, compressed. */
async function weigh(page: Page, address: string) {
  const sizes: Promise<number>[] = [];
  page.on("response", (response) => {
    if (/\.(js|css)$/.test(response.url())) sizes.push(response.body().then((body) => gzipSync(body).length));
  });
  await page.goto(address, { waitUntil: "networkidle" });
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
}
