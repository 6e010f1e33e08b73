/*
 * Lets five guests join a running meeting one after another and reports the median of their waits.
 * The device check is passed before the clock starts, and clicking and waiting both happen inside
 * the page, so the test's own messages to the browser are not timed.
 */
import { createMeeting, enterDeviceCheck, start, withCamera } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

const tries = 5;

/** How long a guest waits from the click on Join to the first picture of somebody else. */
export const measure = () =>
  inWorld(async ({ host, visitor }) => {
    const meeting = await createMeeting(host);
    await start(host, meeting, withCamera);
    const waits: number[] = [];
    for (let guest = 1; guest <= tries; guest++) {
      const page = await visitor();
      await enterDeviceCheck(page, meeting, `Guest ${String(guest)}`);
      const wait = await page.evaluate(async () => {
        const button = [...document.querySelectorAll("button")].find((one) => one.textContent.includes("Join event"));
        const clicked = performance.now();
        button?.click();
        let video: HTMLVideoElement | null = null;
        // Looks every 5 ms until the video element exists; the callback after it fires once a
        // picture has actually been presented.
        while (!(video = document.querySelector<HTMLVideoElement>("app-peer video")))
          await new Promise((next) => setTimeout(next, 5));
        await new Promise((shown) => video.requestVideoFrameCallback(shown));
        return performance.now() - clicked;
      });
      waits.push(wait);
      // The guest leaves before the next one comes, so each joins a meeting of the same size.
      await page.context().close();
    }
    const median = waits.sort((a, b) => a - b)[Math.floor(tries / 2)] ?? NaN;
    return [{ name: "Join to the first picture of somebody else", value: `${median.toFixed(0)} ms` }];
  });
