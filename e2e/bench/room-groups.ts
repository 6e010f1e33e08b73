/*
 * Drags the ground of a room with 60 people in 15 groups and divides the page's work by the number
 * of mouse moves. The work is read as a running total before and after the 200 moves, with the
 * button held down throughout.
 */
import { crowd, partInto } from "../crowd.ts";
import { createMeeting, start, withCamera } from "../meeting.ts";
import { inWorld } from "../visitors.ts";
import { workOf } from "../page-work.ts";

const people = 60;
const groups = 15;
const moves = 200;

/** How much a page works while someone moves over many groups. Below 16 ms it follows the pointer. */
export const measure = () =>
  inWorld(async ({ backend, host }) => {
    const meeting = await createMeeting(host);
    await start(host, meeting, withCamera);
    const others = await crowd(backend.url, meeting, people - 1);
    await partInto(groups, host, others);
    await host.waitForTimeout(3000); // all tiles have settled

    const work = await workOf(host);
    const ground = await host.locator("pan-zoom").boundingBox();
    if (!ground) throw new Error("There is no ground to move");
    // Two pixels inside the corner, so that the press lands on the ground itself.
    await host.mouse.move(ground.x + 2, ground.y + 2);
    await host.mouse.down();
    const before = await work();
    for (let move = 1; move <= moves; move++) await host.mouse.move(ground.x + 2 + move, ground.y + 2 + move / 2);
    // Read before the button is released, so the release does not count. A total of 300 ms would
    // make 1.5 ms a move.
    const spent = (await work()) - before;
    await host.mouse.up();
    const name = `Work for each move over ${String(people)} people in ${String(groups)} groups`;
    return [{ name, value: `${(spent / moves).toFixed(1)} ms` }];
  });
