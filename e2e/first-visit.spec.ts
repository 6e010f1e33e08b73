/*
 * Follows a guest who has never been here, from the browser's question about the camera to the end
 * of the meeting, and then opens the login page over a line that breaks. The browser's question is
 * played by replaced device functions, which wait for an event that the test sends. Host and guest
 * take turns on two pages, so most steps first wait for what the other one's step has caused.
 */
import type { Page } from "@playwright/test";
import { control, createMeeting, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

/** Makes the browser ask for camera and microphone. The guest refuses if the test says so, and allows it next time. */
const askFirst = (guest: Page) =>
  guest.addInitScript(() => {
    const devices = navigator.mediaDevices;
    // Both originals are kept before they are replaced, and bound, as they fail when called
    // without their object.
    const open = devices.getUserMedia.bind(devices);
    const list = devices.enumerateDevices.bind(devices);
    // Before permission, a page learns which kinds of devices there are, but not their names or
    // ids.
    devices.enumerateDevices = async () =>
      (await list()).map(({ kind }) => ({ kind, deviceId: "", groupId: "", label: "" }) as MediaDeviceInfo);
    // The request stays open like an unanswered question. Each call adds a listener of its own, so
    // one event refuses all that are waiting.
    devices.getUserMedia = () =>
      new Promise((_, refuse) => {
        addEventListener("refused", () => {
          refuse(new DOMException("", "NotAllowedError"));
          // From the refusal on, requests reach the real function. The full list of devices comes
          // back with the first of them and not with the refusal itself.
          devices.getUserMedia = (wanted) => {
            devices.enumerateDevices = list;
            return open(wanted);
          };
        });
      });
  });

test("a guest is asked for the camera, knocks while the host chats, leaves, comes back, and is told of the end", async ({
  person,
  visitor,
}) => {
  const maya = await person("Maya Lindqvist");
  const meeting = await createMeeting(maya);
  await start(maya, meeting);
  await maya.getByRole("button", { name: "Lobby and groups" }).click();
  // With a locked lobby Omar has to knock, and again when he comes back.
  await maya.getByRole("radio", { name: "Lock", exact: true }).click();
  await maya.keyboard.press("Escape");
  await control(maya, "Messages").click();
  const chat = maya.getByRole("textbox", { name: /message/i });
  // Left unfinished and unsent, to see further down that neither the knock nor the admission takes
  // it away.
  await chat.fill("Welcome, every");

  const omar = await visitor();
  // Comes before the page is opened, as such a script runs only in pages that load after it was
  // added.
  await askFirst(omar);
  await omar.goto(meeting.link);
  await omar.getByLabel("Full Name").fill("Omar Said");
  await omar.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(omar.getByText("Your browser asks").first()).toBeVisible();
  // Sent only once the page says that it asks, because nobody listens for the event until the
  // camera has been requested.
  await omar.evaluate(() => dispatchEvent(new Event("refused")));
  await expect(omar.getByText("Your camera is blocked.")).toBeVisible();
  await omar.getByRole("button", { name: "Try again" }).first().click();
  await omar.getByRole("button", { name: "Turn camera on" }).click();
  await expect(omar.getByText("Camera is on")).toBeVisible();
  await omar.getByRole("button", { name: "Join event", exact: true }).click();

  const header = maya.getByRole("banner").or(maya.locator("top-bar"));
  await expect(header.getByText("Omar Said is waiting in the lobby")).toBeVisible();
  // The look for this message begins before the host's press and is awaited after it, so that it
  // isn't missed if it shows only briefly.
  const isTold = expect(omar.getByText(/^You are in/).first()).toBeVisible();
  await header.getByRole("button", { name: "Admit" }).click();
  await isTold;
  await expect(omar.getByText("Please wait, the host will admit you soon.")).toBeHidden();
  await expect(chat).toHaveValue("Welcome, every");

  await control(omar, "End Meeting").click();
  await expect(omar.getByText("You left Planning")).toBeVisible();
  await omar.getByRole("button", { name: "Join again" }).click();
  await omar.getByRole("button", { name: "Join event", exact: true }).click();
  // Having been admitted once doesn't count for the second visit.
  await header.getByRole("button", { name: "Admit" }).click();
  await expect(omar.locator("app-peer").filter({ hasText: "Maya" })).toBeVisible();

  await control(maya, "End").click();
  await maya.getByRole("menuitem", { name: "End for everyone" }).click();
  await maya.getByRole("button", { name: "Yes" }).click();
  await omar.getByRole("button", { name: "Join another event" }).click();
  await expect(omar.getByRole("heading", { name: "Join Event Now" })).toBeVisible();
});

// Makes two tests, in which the line breaks at the very first script or only at the first chunk.
for (const [what, first] of Object.entries({ "first script": /\.js/, "first page's scripts": /\/chunk-/ }))
  test(`a page whose line breaks on the way of its ${what} opens all the same`, async ({ visitor }) => {
    const omar = await visitor();
    let broken = 0;
    await omar.route("**/*.js", (script) => {
      // Keeps the time of the first matching request, and later ones don't move it.
      if (first.test(script.request().url())) broken ||= Date.now();
      // For 300 ms after the break every script fails, whatever its name: one asked for after 200
      // ms is cut off, one after 350 ms gets through. Before the break the difference is the whole
      // time since 1970, so scripts pass.
      return Date.now() - broken < 300 ? script.abort("connectionreset") : script.continue();
    });
    await omar.goto("/login");
    await expect(omar.getByRole("button", { name: "Sign in" })).toBeVisible();
  });
