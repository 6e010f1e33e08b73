/*
 * Measures how smoothly the camera preview runs with no background, a strong blur and a picture.
 * The three are tried one after the other in the same page, each only when its button is no longer
 * busy, so loading doesn't count.
 */
import type { Page } from "@playwright/test";
import { createMeeting } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

const seconds = 4;

/** Pictures per second in the device check's preview, without and with something else behind the person. */
export const measure = () =>
  inWorld(async ({ host }) => {
    const { eventNumber, link } = await createMeeting(host);
    await host.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
    await host.goto(link.replace("/home/", "/room/"));
    await host.getByRole("button", { name: "Turn camera on" }).click();

    const figures = [];
    for (const choice of ["None", "Strong blur", "Forest"]) {
      await host.getByRole("radio", { name: choice }).click();
      await host.locator('.choice[aria-busy="true"]').waitFor({ state: "detached" });
      figures.push({ name: `Camera preview, background: ${choice}`, value: `${(await rate(host)).toFixed(0)} fps` });
    }
    return figures;
  });

const rate = (page: Page) =>
  page.evaluate(async (seconds) => {
    const video = document.querySelector("video");
    const frames = () => video?.getVideoPlaybackQuality().totalVideoFrames ?? 0;
    // Counting begins right after a new picture, so a pause while the background changes over
    // isn't part of the figure.
    const settled = frames();
    while (frames() === settled) await new Promise((next) => setTimeout(next, 50));
    const before = frames();
    await new Promise((next) => setTimeout(next, seconds * 1000));
    // With 40 pictures before and 160 after four seconds, this gives 30.
    return (frames() - before) / seconds;
  }, seconds);
