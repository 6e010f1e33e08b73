import type { Page } from "@playwright/test";
import { createMeeting } from "./meeting.ts";
import { expect, test } from "./people.ts";

/** A light colour: the first to go wrong on the way to the others. */
const mint = [188, 216, 211] as const;
const mintPicture = `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="36"><rect width="64" height="36" fill="rgb(${String(mint)})"/></svg>`;

test("others see the picture behind me that I chose", async ({ person, visitor }) => {
  const ana = await person("Ana Lopez");
  const meeting = await createMeeting(ana);
  await ana.evaluate((number) => sessionStorage.setItem("lseid", number), meeting.eventNumber);
  await ana.goto(meeting.link.replace("/home/", "/room/"));
  await ana.getByRole("button", { name: "Turn camera on" }).click();
  await expect.poll(() => isMint(ana, "welcome-screen video")).toBe(false);

  const choose = ana.waitForEvent("filechooser");
  await ana.getByRole("button", { name: "Add a picture" }).click();
  await (await choose).setFiles({ name: "mint.svg", mimeType: "image/svg+xml", buffer: Buffer.from(mintPicture) });
  await ana.getByRole("radio", { name: "mint.svg" }).click();
  await expect.poll(() => isMint(ana, "welcome-screen video"), "the preview").toBe(true);
  await ana.getByRole("radio", { name: "None" }).click();
  await expect.poll(() => isMint(ana, "welcome-screen video")).toBe(false);
  await ana.getByRole("radio", { name: "mint.svg" }).click();

  await ana.getByRole("button", { name: "Start event" }).click();
  const ben = await visitor();
  await ben.goto(meeting.link);
  await ben.getByLabel("Full Name").fill("Ben Okoro");
  await ben.getByRole("button", { name: "Join Event", exact: true }).click();
  await ben.waitForURL("**/room/**");
  await ben.getByRole("button", { name: /^join event$/i }).click();
  await expect.poll(() => isMint(ben, "app-peer video"), "what others see").toBe(true);

  await ana.getByRole("button", { name: "Choose camera and background" }).click();
  await ana.getByRole("radio", { name: "None" }).click();
  await expect.poll(() => isMint(ben, "app-peer video"), "the plain picture").toBe(false);
  await ana.getByRole("radio", { name: "mint.svg" }).click();
  await expect.poll(() => isMint(ben, "app-peer video"), "a choice during the meeting").toBe(true);
});

const isMint = async (page: Page, selector: string) => {
  const seen = await page.evaluate((selector) => {
    const video = document.querySelector<HTMLVideoElement>(selector);
    const context = new OffscreenCanvas(1, 1).getContext("2d");
    if (!video?.videoWidth || !context) return undefined;
    context.drawImage(video, 10, 10, 1, 1, 0, 0, 1, 1); // a corner: what moves in the middle may pass for a person
    return [...context.getImageData(0, 0, 1, 1).data];
  }, selector);
  return seen && mint.every((part, index) => Math.abs(part - (seen[index] ?? 0)) <= 6);
};
