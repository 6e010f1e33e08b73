import type { Page } from "@playwright/test";
import { eventOf } from "./events.ts";
import { expect, test } from "./people.ts";

const tile = (page: Page, name: string) => page.locator("app-peer, app-me").filter({ hasText: name });

async function join(page: Page, eventNumber: string, button = "Join event") {
  await page.goto(`/room/${eventNumber}`);
  await page.getByRole("button", { name: button }).click();
}

test.slow();
test("a host and two guests meet, look at a shared screen closely, and part", async ({ person, visitor }) => {
  const maya = await person("Maya Lindqvist");
  const omar = await person("Omar Said");
  const guest = await visitor();
  await guest.addInitScript(() => {
    sessionStorage.setItem("peerName", "Grace Mbeki");
  });
  const { eventNumber } = await eventOf(maya);

  await omar.goto(`/room/${eventNumber}`);
  await expect(omar.getByText("The host hasn't started this event yet")).toBeVisible();
  await join(maya, eventNumber, "Start event");
  await omar.getByRole("button", { name: "Join event" }).click();
  await join(guest, eventNumber);
  for (const page of [maya, omar, guest])
    for (const name of ["Maya", "Omar", "Grace"]) await expect(tile(page, name)).toBeVisible();
  await expect(tile(guest, "Maya")).toContainText("(Host)");

  await maya.getByRole("button", { name: "Start camera" }).click();
  await expect(tile(omar, "Maya").locator("video")).toBeVisible();
  await tile(omar, "Maya").hover();
  await tile(omar, "Maya").getByRole("button", { name: "full screen" }).click();
  await expect(omar.locator("full-screen-view video")).toBeVisible();
  await omar.getByRole("button", { name: "Leave full screen" }).click();
  await expect(omar.locator("full-screen-view")).toBeHidden();

  await maya.getByRole("button", { name: "Share Screen" }).click();
  const screen = guest.locator("share-screen-view");
  await expect(screen).toContainText("Maya's shared screen");
  await screen.getByRole("button", { name: "Zoom" }).click();
  await screen.getByRole("button", { name: "2", exact: true }).click();
  await expect(screen.getByRole("button", { name: "Zoom, 2x" })).toBeVisible();
  await maya.getByRole("button", { name: "Stop sharing" }).click();
  await expect(screen).toBeHidden();

  await guest.getByRole("button", { name: "Leave" }).click();
  await expect(tile(maya, "Grace")).toBeHidden();
  await omar.getByRole("button", { name: "Leave" }).click();
  await expect(omar).toHaveURL("/dashboard");
});
