/*
 * Enters and leaves the same room 200 times within one page and reports how much the used memory
 * has grown. Twenty rounds come before the first reading, so that what is loaded once and kept
 * does not count as growth. Both readings follow a garbage collection.
 */
import type { CDPSession, Page } from "@playwright/test";
import { createMeeting } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

const visits = 200;
const warmUp = 20;

/** What a page still holds of the rooms that it has left. */
export const measure = () =>
  inWorld(async ({ host }) => {
    const { eventNumber, link } = await createMeeting(host);
    await host.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
    const room = link.replace("/home/", "/room/");
    const devtools = await host.context().newCDPSession(host);
    await visit(host, room, warmUp);
    const before = await heldMemory(devtools);
    await visit(host, room, visits);
    const growth = (await heldMemory(devtools)) - before;
    return [{ name: `Memory after ${String(visits)} joins and leaves`, value: `${growth.toFixed(1)} MB more` }];
  });

/** Goes in and out within the page, as a reload would forget everything. */
const visit = (page: Page, room: string, count: number) =>
  page.evaluate(
    async ([address, times]) => {
      // Waits until an element with the text exists before clicking, because each view appears
      // only some time after the previous step.
      const press = async (selector: string, text: string) => {
        const button = () =>
          [...document.querySelectorAll<HTMLElement>(selector)].find((one) => one.textContent.includes(text));
        while (!button()) await new Promise((next) => setTimeout(next, 5));
        button()?.click();
      };
      for (let time = 0; time < times; time++) {
        history.pushState(null, "", address);
        // Pushing a state fires no event by itself, so the page is told of the new address by
        // hand.
        dispatchEvent(new PopStateEvent("popstate"));
        await press("welcome-screen button", "Start event");
        await press("controlbar button", "End");
        await press("[mat-menu-item]", "Leave");
        // The next round may start only once the dashboard's address is back, or it would push the
        // room's address while the page is still leaving.
        while (location.pathname !== "/dashboard") await new Promise((next) => setTimeout(next, 5));
      }
    },
    [room, count] as const,
  );

async function heldMemory(devtools: CDPSession) {
  // Collects first, so that only objects still reachable count. The result is in units of 2^20
  // bytes: 52,428,800 become 50.
  await devtools.send("HeapProfiler.collectGarbage");
  return (await devtools.send("Runtime.getHeapUsage")).usedSize / 2 ** 20;
}
