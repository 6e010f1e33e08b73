/*
 * Two browser tests hold meetings between several pages and check what arrives at the other end,
 * such as sound, picture sizes, chat and a raised hand. The steps of a test share their pages and
 * their meeting and build on one another, so their order matters. Extra people and shared screens
 * are gone again before the next step starts. In the second test, the passcode changed before the
 * reloads also decides how the removed person gets back in.
 */
import { crowd } from "./crowd.ts";
import {
  changeMeeting,
  control,
  createMeeting,
  enterDeviceCheck,
  join,
  perceive,
  seesAndHears,
  start,
  withCamera,
} from "./meeting.ts";
import { expect, test } from "./people.ts";
import { weigh } from "./wire.ts";

test("people see and hear each other, whatever they do with their devices and screens", async ({ person, visitor }) => {
  const [hanna, bo, cy] = [await person("Hanna Berg"), await visitor(), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting, withCamera);
  await join(bo, meeting, "Bo", withCamera);
  await seesAndHears(hanna, "Bo");

  await test.step("the late one too", async () => {
    await join(cy, meeting, "Cy", withCamera);
    // Each pair is checked in both directions, since a sender's own page can't show what reaches
    // the others.
    await Promise.all([
      seesAndHears(hanna, "Bo", "Cy"),
      seesAndHears(bo, "Hanna", "Cy"),
      seesAndHears(cy, "Hanna", "Bo"),
    ]);
    await cy.close();
    // Later checks count tiles and videos over all peers, so the third person must be gone from
    // the host's page first.
    await expect(hanna.locator("app-peer")).toHaveCount(1);
  });

  await test.step("muting, the camera off and on again", async () => {
    await control(bo, "Microphone").click();
    // The level is compared with a small limit, not with 0. If Bo is missing altogether, the value
    // is undefined and doesn't pass as silence.
    await expect.poll(async () => (await perceive(hanna))["Bo"]?.loudness).toBeLessThan(0.001);
    await control(bo, "Camera").click();
    await expect(hanna.locator("app-peer video")).toHaveCount(0);

    await control(bo, "Microphone").click();
    await control(bo, "Camera").click();
    await seesAndHears(hanna, "Bo");
  });

  await test.step("another microphone and camera while they are on", async () => {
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

  await test.step("a shared screen, which keeps its width when the chat opens: the people make room", async () => {
    await control(bo, "Share Screen").click();
    const screen = hanna.locator("share-screen-view");
    const frames = () =>
      screen.locator("video").evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames);
    // A video element can be there without a picture. A frame count above 0 shows that the screen
    // is really being played.
    await expect.poll(frames).toBeGreaterThan(0);
    const width = () => screen.evaluate((element) => element.getBoundingClientRect().width);
    await expect.poll(width).toBeGreaterThan(1000);
    const before = await width();
    await control(hanna, "Messages").click();
    // The focus shows that the chat is open. Without this wait, the widths could be compared
    // before anything had changed.
    await expect(hanna.getByRole("textbox", { name: "Message everyone" })).toBeFocused();
    await expect.poll(width).toBe(before);
    await control(bo, "Share Screen").click();
    await expect(screen).toHaveCount(0);
  });

  await test.step("a shared window, which becomes smaller meanwhile and stays sharp", async () => {
    // A canvas stands in for the window, since the test can change its size. Its stream gets a new
    // frame when something is drawn, hence the painting every 100 milliseconds. The function that
    // changes the size stays in Bo's page and is called through this handle.
    const resize = await bo.evaluateHandle(() => {
      const canvas = Object.assign(document.createElement("canvas"), { width: 1600, height: 900 });
      const context = canvas.getContext("2d");
      setInterval(() => context?.fillRect(0, 0, canvas.width, canvas.height), 100);
      navigator.mediaDevices.getDisplayMedia = () => Promise.resolve(canvas.captureStream());
      return (width: number, height: number) => Object.assign(canvas, { width, height });
    });
    await control(bo, "Share Screen").click();
    const width = () =>
      hanna.locator("share-screen-view video").evaluate((video: HTMLVideoElement) => video.videoWidth);
    await expect.poll(width).toBe(1600);
    await resize.evaluate((resize) => void resize(800, 600));
    // The smaller window must arrive at its own size, neither stretched to the old 1600 nor
    // reduced further.
    await expect.poll(width).toBe(800);
    await control(bo, "Share Screen").click();
  });
});

test("a meeting lives through a crowd, a crash, a reload and a removal", async ({ person, visitor, backend }) => {
  const [hanna, bo] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting, withCamera);
  await join(bo, meeting, "Bo", withCamera);
  const tile = hanna.locator("app-peer", { hasText: "Bo" });

  await test.step("small tiles get small pictures", async () => {
    const width = () => tile.locator("video").evaluate((video: HTMLVideoElement) => video.videoWidth);
    // With two people the picture is 640 wide. Another 30 with cameras on must bring it down to
    // half, 320, and after they leave it has to grow back.
    await expect.poll(width).toBe(640);
    const extras = await crowd(backend.url, meeting, 30);
    for (const extra of extras) await extra.turnCameraOn();
    await expect.poll(width).toBe(320);
    for (const extra of extras) extra.leave();
    await expect.poll(width).toBe(640);
  });

  await test.step("a crash of the back end brings everyone back without a reload", async () => {
    await seesAndHears(hanna, "Bo");
    await backend.kill();
    // The loss has to be seen while the back end is down, or a quick restart could pass without
    // the page noticing.
    await expect(hanna.getByText("Connection lost")).toBeVisible();
    // The start page now names another main script, as after an update. The route is in place
    // before the back end returns, so the reconnecting page can't find the old one first.
    await hanna.route("/index.html", (route) => route.fulfill({ body: "<script src='main-Another0.js'></script>" }));
    await backend.start();
    await expect(hanna.getByText("Vimo was updated.")).toBeVisible();
    await seesAndHears(hanna, "Bo");
    await seesAndHears(bo, "Hanna");
  });

  await test.step("who reloads the page comes back as the same person, also after a change of the passcode", async () => {
    // From here on the passcode in Bo's link is outdated. His reloads must bring him back all the
    // same.
    await changeMeeting(hanna, meeting, { eventPass: "another1" });
    await control(bo, "Messages").click();
    await bo.getByRole("textbox", { name: "Message everyone" }).fill("Back in a moment");
    await bo.keyboard.press("Enter");
    await control(bo, "Reactions").click();
    await bo.getByRole("button", { name: "Raise hand" }).click();
    await expect(hanna.getByRole("img", { name: "Hand raised" })).toBeVisible();

    // The measuring begins before both reloads and is read at the end, so together with the way
    // back into the room they have to stay below 50 * 1024 = 51200.
    const loaded = weigh(bo, /^http/);
    const reload = async () => {
      await bo.reload();
      await expect(bo.getByText("Camera is on")).toBeVisible();
    };
    await reload();
    await reload(); // in the device check
    await expect(bo.getByRole("button", { name: "Mute microphone" })).toBeVisible();
    await bo.getByRole("button", { name: "Join event" }).click();
    await seesAndHears(hanna, "Bo");
    await expect(hanna.getByRole("img", { name: "Hand raised" })).toBeVisible();
    await control(bo, "Messages").click();
    await expect(bo.getByRole("log")).toContainText("Back in a moment");
    expect(await loaded()).toBeLessThan(50 * 1024);
  });

  await test.step("someone who is removed learns why, the others go on, and a press lets them in again", async () => {
    await tile.hover();
    await tile.getByRole("button", { name: /^Actions for/ }).click();
    await hanna.getByRole("menuitem", { name: /kick|remove/i }).click();
    await expect(hanna.getByRole("alertdialog")).toContainText("Bo stays out, unless you let them in again.");
    await hanna.getByRole("button", { name: "Yes, Kickout" }).click();
    await expect(bo.getByText("You were removed from this event by the host.")).toBeVisible();
    await expect(hanna.locator("app-peer")).toHaveCount(0);
    await hanna.getByRole("button", { name: "Bo is out. Press here to let them in again." }).click();
    await expect(hanna.getByText("Bo can join again.")).toBeVisible();
    await bo.goto(meeting.link);
    await bo.getByRole("button", { name: "Join Event", exact: true }).click();
    // The complaint is now about the passcode, no longer about the removal. Unlike a reload,
    // opening the old link doesn't get him in, so the next line puts the new passcode in its
    // place.
    await expect(bo.getByText("Wrong passcode")).toBeVisible();
    await enterDeviceCheck(bo, { link: meeting.link.replace(meeting.passcode, "another1") }, "Bo");
    await bo.getByRole("button", { name: "Join event", exact: true }).click();
    await expect(hanna.locator("app-peer")).toHaveCount(1);
  });
});
