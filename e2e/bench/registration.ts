/*
 * Publishes a webinar with 990 seats and 200 extra blocks, then lets 1000 people register within
 * ten seconds while the back end's pauses are watched. Afterwards it weighs the registration page
 * against the sign-in page, and finally drags a block in the builder and undoes that. The pause is
 * read before the pages are loaded, so it covers the registrations alone.
 */
import type { Page } from "@playwright/test";
import { feelPulse } from "../pulse.ts";
import { block, publishWebinar } from "../registration-page.ts";
import { inWorld } from "../visitors.ts";
import { weigh } from "../wire.ts";

const people = 1000;
/** Fewer than the people who want one. */
const seats = 990;
const blocks = 200;
/** Milliseconds from the first press to the last. */
const span = 10_000;

/** Everybody registers for a webinar at once. Also its page, and its builder with many blocks. */
export const measure = () =>
  inWorld(async ({ backend: { url }, host, visitor }) => {
    // Lays the blocks out in 5 columns and 40 rows. Block 7 gets 420 across, from column 2, and
    // 760 down, from row 1. The steps of 210 and 60 exceed the 200 and 50 passed last, which
    // leaves gaps between neighbours.
    const many = Array.from({ length: blocks }, (_, index) =>
      block(
        `b${String(index)}`,
        "text",
        { content: "Words" },
        (index % 5) * 210,
        700 + 60 * Math.floor(index / 5),
        200,
        50,
      ),
    );
    const { meeting, eventid } = await publishWebinar(host, { ticketQuantity: seats }, many);
    const longestPause = feelPulse(url);
    const answered: number[] = [];
    await Promise.all(
      Array.from({ length: people }, async (_, index) => {
        // One request becomes due every 10 ms, whether or not earlier ones have been answered, so
        // a slow back end faces a growing queue.
        await new Promise((due) => setTimeout(due, (index * span) / people));
        const asked = performance.now();
        // 64 people in a row share a forwarded address, since index >> 6 is 2 for person 130. The
        // thousand thus come from 16 addresses, while each has an email of their own.
        const { status } = await fetch(`${url}/webinar/register`, {
          method: "POST",
          headers: { "x-forwarded-for": `10.0.${String(index >> 6)}.1` },
          body: JSON.stringify({
            eventid,
            responses: { "Full Name": "Nora", email: `p${String(index)}@example.com` },
          }),
        });
        // Only successes are timed, so the length of this list is also the number of people
        // registered. A 409 is an expected refusal, as there are fewer seats than people; any
        // other status ends the measurement.
        if (status === 200) answered.push(performance.now() - asked);
        else if (status !== 409) throw new Error(`A registration was answered with ${String(status)}`);
      }),
    );
    const pause = await longestPause();
    // Every address is opened by a new visitor, so nothing cached by an earlier one lowers the
    // weight.
    const weightOf = async (address: string) => {
      const newcomer = await visitor();
      const weight = weigh(newcomer);
      await newcomer.goto(address, { waitUntil: "networkidle" });
      return weight();
    };
    const signIn = await weightOf("/login");
    const page = await weightOf(`/join-paid-event/${meeting.eventNumber}`);
    await host.goto(`/paid-webinar/manage/${String(eventid)}?tab=registration`);
    const { drag, undo } = await build(host);
    return [
      { name: `${String(people)} people want ${String(seats)} seats: registered`, value: String(answered.length) },
      { name: "Registrations answered, 95 %", value: `${percentile(answered).toFixed(0)} ms` },
      { name: "Longest pause of the back end meanwhile", value: `${pause.toFixed(0)} ms` },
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
  let isOver = false;
  // Not awaited here: the page counts 90 pictures while the loop below keeps the mouse moving. The
  // flag is set on failure too, so the loop ends either way.
  const pictures = host
    .evaluate(async () => {
      const times: number[] = [];
      let last = performance.now();
      while (times.length < 90) {
        const now = await new Promise<number>((drawn) => requestAnimationFrame(drawn));
        times.push(now - last);
        last = now;
      }
      return times;
    })
    .finally(() => (isOver = true));
  // The step runs from 0 to 59 and starts over, which keeps the block in motion near its place
  // however long the pictures take.
  for (let step = 0; !isOver; step = (step + 1) % 60) await host.mouse.move(x + 30 + step, y + 20 + step);
  const drag = percentile(await pictures);
  await host.mouse.up();
  // Waits until the left edge differs from where the drag put it, so the drag must have ended and
  // moved the block sideways.
  const undo = await title.evaluate(async (block) => {
    const { left } = block.getBoundingClientRect();
    const pressed = performance.now();
    document.dispatchEvent(new KeyboardEvent("keydown", { key: "z", ctrlKey: true, bubbles: true }));
    while (block.getBoundingClientRect().left === left)
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return performance.now() - pressed;
  });
  return { drag, undo };
}

/**
 * Sorts the given array in place. Of 90 times it picks index 85, and an empty array gives NaN.
 */
const percentile = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length * 0.95)] ?? NaN;
