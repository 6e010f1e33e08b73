import type { Page } from "@playwright/test";
import { createMeeting } from "./meeting.ts";
import { expect, test } from "./people.ts";

const redPicture =
  '<svg xmlns="http://www.w3.org/2000/svg" width="64" height="36"><rect width="64" height="36" fill="red"/></svg>';

test.slow();
test("others see the picture behind me that I chose", async ({ person, visitor }) => {
  const ana = await person("Ana Lopez");
  const meeting = await createMeeting(ana);
  await ana.evaluate((number) => sessionStorage.setItem("lseid", number), meeting.eventNumber);
  await ana.goto(meeting.link.replace("/home/", "/room/"));
  await ana.getByRole("button", { name: "Turn camera on" }).click();
  await expect.poll(() => isRed(ana, "welcome-screen video")).toBe(false);

  const choose = ana.waitForEvent("filechooser");
  await ana.getByRole("button", { name: "Add a picture" }).click();
  await (await choose).setFiles({ name: "red.svg", mimeType: "image/svg+xml", buffer: Buffer.from(redPicture) });
  await ana.getByRole("radio", { name: "red.svg" }).click();
  await expect.poll(() => isRed(ana, "welcome-screen video"), "the preview").toBe(true);
  await ana.getByRole("radio", { name: "None" }).click();
  await expect.poll(() => isRed(ana, "welcome-screen video")).toBe(false);
  await ana.getByRole("radio", { name: "red.svg" }).click();

  await ana.getByRole("button", { name: "Start event" }).click();
  const ben = await visitor();
  await ben.goto(meeting.link);
  await ben.getByLabel("Full Name").fill("Ben Okoro");
  await ben.getByRole("button", { name: "Join Event", exact: true }).click();
  await ben.waitForURL("**/room/**");
  await ben.getByRole("button", { name: /^join event$/i }).click();
  await expect.poll(() => isRed(ben, "app-peer video"), "what others see").toBe(true);

  await ana.getByRole("button", { name: "Choose camera and background" }).click();
  await ana.getByRole("radio", { name: "None" }).click();
  await expect.poll(() => isRed(ben, "app-peer video"), "the plain picture").toBe(false);
  await ana.getByRole("radio", { name: "red.svg" }).click();
  await expect.poll(() => isRed(ben, "app-peer video"), "a choice during the meeting").toBe(true);
});

const isRed = (page: Page, selector: string) =>
  page.evaluate((selector) => {
    const video = document.querySelector<HTMLVideoElement>(selector);
    const context = new OffscreenCanvas(1, 1).getContext("2d");
    if (!video?.videoWidth || !context) return undefined;
    context.drawImage(video, 0, 0, 1, 1);
    const [red = 0, green = 0, blue = 0] = context.getImageData(0, 0, 1, 1).data;
    return red > 200 && green < 60 && blue < 60;
  }, selector);
