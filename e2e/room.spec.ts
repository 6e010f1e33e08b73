import type { Page } from "@playwright/test";
import { control, createMeeting, join, perceive, seesAndHears, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

test.slow(); // three browsers with cameras

interface Room {
  hanna: Page;
  bo: Page;
}
const roomTest = test.extend<{ room: Room }>({
  room: async ({ person, visitor }, use) => {
    const hanna = await person("Hanna Berg");
    const bo = await visitor();
    const meeting = await createMeeting(hanna);
    await start(hanna, meeting);
    await join(bo, meeting, "Bo");
    await use({ hanna, bo });
  },
});

test("three people see and hear each other, the late one too", async ({ person, visitor }) => {
  const [hanna, bo, cy] = [await person("Hanna Berg"), await visitor(), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await join(bo, meeting, "Bo");
  await seesAndHears(hanna, "Bo");
  await join(cy, meeting, "Cy");
  await Promise.all([
    seesAndHears(hanna, "Bo", "Cy"),
    seesAndHears(bo, "Hanna", "Cy"),
    seesAndHears(cy, "Hanna", "Bo"),
  ]);
});

roomTest("muting, the camera off and on again", async ({ room: { hanna, bo } }) => {
  await seesAndHears(hanna, "Bo");
  await control(bo, "Microphone").click();
  await expect.poll(async () => (await perceive(hanna))["Bo"]?.loudness).toBeLessThan(0.001);
  await control(bo, "Camera").click();
  await expect(hanna.locator("app-peer video")).toHaveCount(0);

  await control(bo, "Microphone").click();
  await control(bo, "Camera").click();
  await seesAndHears(hanna, "Bo");
});

roomTest("a crash of the back end brings everyone back without a reload", async ({ room: { hanna, bo }, backend }) => {
  await seesAndHears(hanna, "Bo");
  await backend.kill();
  await expect(hanna.getByText("Connection lost")).toBeVisible();
  await backend.start();
  await seesAndHears(hanna, "Bo");
  await seesAndHears(bo, "Hanna");
});

roomTest("sharing a screen", async ({ room: { hanna, bo } }) => {
  await control(bo, "Share Screen").click();
  const screen = hanna.locator("share-screen-view video");
  const frames = () => screen.evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames);
  await expect.poll(frames).toBeGreaterThan(0);
  await control(bo, "Share Screen").click();
  await expect(screen).toHaveCount(0);
});
