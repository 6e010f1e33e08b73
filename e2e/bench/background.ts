import { chromium, type Page } from "@playwright/test";
import { Backend } from "../backend.ts";
import { findChromium } from "../../app/programs.ts";
import { chromiumFlags } from "../chromium.ts";
import { createMeeting } from "../meeting.ts";

const seconds = 4;

/** Pictures a second in the device check's preview, without and with something else behind the person. */
export async function measure() {
  const backend = new Backend();
  await backend.start();
  const browser = await chromium.launch({ executablePath: findChromium(), args: chromiumFlags });
  try {
    const answer = await fetch(`${backend.url}/user/signup`, {
      method: "POST",
      body: JSON.stringify({ fullName: "Ana Lopez", email: "ana@example.com", password: "correct horse battery" }),
    });
    const { token } = (await answer.json()) as { token: string };
    const page = await browser.newPage({ baseURL: backend.url, permissions: ["camera", "microphone"] });
    await page.goto("/assets/vimo.svg");
    await page.evaluate((jwt) => localStorage.setItem("jwt", jwt), token);
    const { eventNumber, link } = await createMeeting(page);
    await page.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
    await page.goto(link.replace("/home/", "/room/"));
    await page.getByRole("button", { name: "Turn camera on" }).click();

    const figures = [];
    for (const choice of ["None", "Strong blur", "Forest"]) {
      await page.getByRole("radio", { name: choice }).click();
      await page.locator('.choice[aria-busy="true"]').waitFor({ state: "detached" });
      figures.push({ name: `Camera preview, background: ${choice}`, value: `${(await rate(page)).toFixed(0)} fps` });
    }
    return figures;
  } finally {
    await browser.close();
    await backend.remove();
  }
}

const rate = (page: Page) =>
  page.evaluate(async (seconds) => {
    const video = document.querySelector("video");
    const frames = () => video?.getVideoPlaybackQuality().totalVideoFrames ?? 0;
    const settled = frames();
    while (frames() === settled) await new Promise((next) => setTimeout(next, 50));
    const before = frames();
    await new Promise((next) => setTimeout(next, seconds * 1000));
    return (frames() - before) / seconds;
  }, seconds);
