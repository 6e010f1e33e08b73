import type { Page } from "@playwright/test";
import { crowd } from "./crowd.ts";
import { control, createMeeting, type Meeting, join, perceive, seesAndHears, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

test.slow(); // three browsers with cameras

interface Room {
  meeting: Meeting;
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
    await use({ meeting, hanna, bo });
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

roomTest("who reloads the page comes back as the same person", async ({ room: { hanna, bo } }) => {
  await control(bo, "Messages").click();
  await bo.getByRole("textbox", { name: "Message everyone" }).fill("Back in a moment");
  await bo.keyboard.press("Enter");
  await control(bo, "Reactions").click();
  await bo.getByRole("button", { name: "Raise hand" }).click();
  await expect(hanna.getByRole("img", { name: "Hand raised" })).toBeVisible();

  await bo.reload();
  await expect(bo.getByText("Camera is on")).toBeVisible();
  await expect(bo.getByRole("button", { name: "Mute microphone" })).toBeVisible();
  await bo.getByRole("button", { name: "Join event" }).click();
  await seesAndHears(hanna, "Bo");
  await expect(hanna.getByRole("img", { name: "Hand raised" })).toBeVisible();
  await control(bo, "Messages").click();
  await expect(bo.getByRole("log")).toContainText("Back in a moment");
});

roomTest("sharing a screen", async ({ room: { hanna, bo } }) => {
  await control(bo, "Share Screen").click();
  const screen = hanna.locator("share-screen-view video");
  const frames = () => screen.evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames);
  await expect.poll(frames).toBeGreaterThan(0);
  await control(bo, "Share Screen").click();
  await expect(screen).toHaveCount(0);
});

roomTest("another microphone and camera while they are on", async ({ room: { hanna, bo } }) => {
  await seesAndHears(hanna, "Bo");
  const choose = async (menu: string, device: string) => {
    await bo.getByRole("button", { name: menu }).click();
    await bo.getByRole("dialog").getByText(device).click();
    await bo.keyboard.press("Escape");
  };
  await choose("Choose camera and background", "fake_device_2");
  await choose("Choose microphone and speaker", "Fake Audio Input 2");
  await seesAndHears(hanna, "Bo");
  await expect(control(bo, "Camera")).toHaveAttribute("aria-pressed", "true");
});

roomTest("small tiles get small pictures", async ({ room: { hanna, meeting }, backend }) => {
  const video = hanna.locator("app-peer", { hasText: "Bo" }).locator("video");
  const width = () => video.evaluate((element: HTMLVideoElement) => element.videoWidth);
  const eventually = expect.configure({ timeout: 30_000 });
  await eventually.poll(width).toBe(640);
  const extras = await crowd(backend.url, meeting, 30);
  for (const extra of extras) await extra.turnCameraOn();
  await eventually.poll(width).toBe(320);
  for (const extra of extras) extra.leave();
  await eventually.poll(width).toBe(640);
});

roomTest("someone who is removed learns why, and the others go on", async ({ room: { hanna, bo } }) => {
  const tile = hanna.locator("app-peer", { hasText: "Bo" });
  await tile.hover();
  await tile.getByRole("button", { name: /more|menu/i }).click();
  await hanna.getByRole("menuitem", { name: /kick|remove/i }).click();
  await hanna.getByRole("button", { name: "Yes, Kickout" }).click();
  await expect(bo.getByText("You were removed from this event by the host.")).toBeVisible();
  await expect(hanna.locator("app-peer")).toHaveCount(0);
});

test("a shared screen keeps its width when the chat opens: the people make room", async ({ person, visitor }) => {
  const [hanna, bo] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await join(bo, meeting, "Bo");
  await control(hanna, "Share Screen").click();
  const screen = bo.locator("share-screen-view");
  const width = () => screen.evaluate((element) => element.getBoundingClientRect().width);
  await expect.poll(width).toBeGreaterThan(1000);
  const before = await width();
  await control(bo, "Messages").click();
  await expect(bo.getByRole("textbox", { name: "Message everyone" })).toBeFocused();
  expect(await width()).toBe(before);
});
