/*
 * Follows a chosen background from the host's preview to the video that a guest receives, then
 * takes it off and puts it back during the meeting. A corner of the video is sampled again and
 * again until it has the expected colour, as a change takes a moment to arrive.
 */
import { chooseMint, isMint } from "./backdrop.ts";
import { createMeeting } from "./meeting.ts";
import { expect, test } from "./people.ts";

test("others see the picture behind me that I chose", async ({ person, visitor }) => {
  const ana = await person("Ana Lopez");
  const meeting = await createMeeting(ana);
  await ana.evaluate((number) => sessionStorage.setItem("lseid", number), meeting.eventNumber);
  await ana.goto(meeting.link.replace("/home/", "/room/"));
  await ana.getByRole("button", { name: "Turn camera on" }).click();
  // Also waits for the camera: without a picture isMint gives undefined, which isn't false.
  await expect.poll(() => isMint(ana, "welcome-screen video")).toBe(false);

  await chooseMint(ana);
  await expect.poll(() => isMint(ana, "welcome-screen video"), "the preview").toBe(true);
  await ana.getByRole("radio", { name: "None" }).click();
  await expect.poll(() => isMint(ana, "welcome-screen video")).toBe(false);
  // Chosen again before the start, so that Ben's first picture of Ana must already have it.
  await ana.getByRole("radio", { name: "mint.svg" }).click();

  await ana.getByRole("button", { name: "Start event" }).click();
  const ben = await visitor();
  await ben.goto(meeting.link);
  await ben.getByLabel("Full Name").fill("Ben Okoro");
  await ben.getByRole("button", { name: "Join Event", exact: true }).click();
  await ben.waitForURL("**/room/**");
  // The room asks once more. Waiting for its address first keeps this click off the similar button
  // of the page before.
  await ben.getByRole("button", { name: /^join event$/i }).click();
  await expect.poll(() => isMint(ben, "app-peer video"), "what others see").toBe(true);

  await ana.getByRole("button", { name: "Choose camera and background" }).click();
  await ana.getByRole("radio", { name: "None" }).click();
  await expect.poll(() => isMint(ben, "app-peer video"), "the plain picture").toBe(false);
  await ana.getByRole("radio", { name: "mint.svg" }).click();
  await expect.poll(() => isMint(ben, "app-peer video"), "a choice during the meeting").toBe(true);
});
