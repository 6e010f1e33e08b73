import type { Browser, Page } from "@playwright/test";
import { chromium } from "@playwright/test";
import { chromiumFlags, chromiumPath } from "./chromium.ts";
import { control, createMeeting, start } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { newVisitor } from "./visitors.ts";

test.slow();

/** What the guest answers when the browser asks for camera and microphone. */
async function answer(browser: Browser, guest: Page, setting: "denied" | "granted") {
  if (setting === "granted") return guest.context().grantPermissions(["camera", "microphone"]);
  const devtools = await browser.newBrowserCDPSession();
  const { browserContextIds } = await devtools.send("Target.getBrowserContexts");
  for (const name of ["camera", "microphone"])
    await devtools.send("Browser.setPermission", {
      permission: { name },
      setting,
      browserContextId: browserContextIds[0] ?? "",
    });
}

test("a guest is asked for the camera, knocks while the host chats, leaves, comes back, and is told of the end", async ({
  backend,
  person,
}) => {
  const maya = await person("Maya Lindqvist");
  const meeting = await createMeeting(maya);
  await start(maya, meeting);
  await maya.getByRole("button", { name: "Lobby and groups" }).click();
  await maya.getByRole("radio", { name: "Lock", exact: true }).click();
  await maya.keyboard.press("Escape");
  await control(maya, "Messages").click();
  const chat = maya.getByRole("textbox", { name: /message/i });
  await chat.fill("Welcome, every");

  const flags = chromiumFlags.filter((flag) => flag !== "--use-fake-ui-for-media-stream");
  const browser = await chromium.launch({ executablePath: chromiumPath(), args: flags });
  const omar = await newVisitor(browser, backend);
  await omar.context().clearPermissions(); // it will ask
  await omar.goto(meeting.link);
  await omar.getByLabel("Full Name").fill("Omar Said");
  await omar.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(omar.getByText("Your browser asks").first()).toBeVisible();
  await answer(browser, omar, "denied");
  await expect(omar.getByText("Your camera is blocked.")).toBeVisible();
  await answer(browser, omar, "granted");
  await omar.getByRole("button", { name: "Try again" }).first().click();
  await omar.getByRole("button", { name: "Turn camera on" }).click();
  await expect(omar.getByText("Camera is on")).toBeVisible();
  await omar.getByRole("button", { name: "Join event", exact: true }).click();

  const header = maya.getByRole("banner").or(maya.locator("top-bar"));
  await expect(header.getByText("Omar Said is waiting in the lobby")).toBeVisible();
  await header.getByRole("button", { name: "Admit" }).click();
  await expect(omar.getByText("Please wait, the host will admit you soon.")).toBeHidden();
  await expect(chat).toHaveValue("Welcome, every");

  await control(omar, "End Meeting").click();
  await expect(omar.getByText("You left Planning")).toBeVisible();
  await omar.getByRole("button", { name: "Join again" }).click();
  await omar.getByRole("button", { name: "Join event", exact: true }).click();
  await header.getByRole("button", { name: "Admit" }).click();
  await expect(omar.locator("app-peer").filter({ hasText: "Maya" })).toBeVisible();

  await control(maya, "End").click();
  await maya.getByRole("menuitem", { name: "End for everyone" }).click();
  await maya.getByRole("button", { name: "Yes" }).click();
  await omar.getByRole("button", { name: "Join another event" }).click();
  await expect(omar.getByRole("heading", { name: "Join Event Now" })).toBeVisible();
  await browser.close();
});
