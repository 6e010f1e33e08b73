/*
 * Plays a whole meeting in three separate browser contexts, so that much of what one person does
 * is checked on another's screen. The steps share one room and depend on their order: all three
 * must be inside before a hand goes up or a screen is shared, and the host ends the event last, as
 * that puts the remaining guest out.
 */
import type { Page } from "@playwright/test";
import { control, createMeeting, join, start, withCamera } from "./meeting.ts";
import { expect, test } from "./people.ts";

/**
 * The own tile and the tiles of others are different elements, so the locator takes both.
 * `hasText` matches a part of the text, hence first names are enough.
 */
const tile = (page: Page, name: string) => page.locator("app-peer, app-me").filter({ hasText: name });

test("a host and two guests meet, react, look closely at a shared screen, and part", async ({ person, visitor }) => {
  const [maya, omar, grace] = [await person("Maya Lindqvist"), await visitor(), await visitor()];
  const meeting = await createMeeting(maya);
  await start(maya, meeting, withCamera);
  await join(omar, meeting, "Omar Said");
  await join(grace, meeting, "Grace Mbeki");
  for (const page of [maya, omar, grace])
    for (const name of ["Maya", "Omar", "Grace"]) await expect(tile(page, name)).toBeVisible();
  await expect(tile(grace, "Maya")).toContainText("(Host)");

  await control(omar, "Reactions").click();
  await omar.getByRole("button", { name: "Raise hand" }).click();
  await omar.mouse.click(10, 10); // a click elsewhere closes the menu
  await expect(tile(maya, "Omar").getByRole("img", { name: "Hand raised" })).toBeVisible();

  await tile(omar, "Maya").hover();
  await tile(omar, "Maya").getByRole("button", { name: "full screen" }).click();
  await expect(omar.locator("full-screen-view video")).toBeVisible();
  await omar.getByRole("button", { name: "Leave full screen" }).click();
  await expect(omar.locator("full-screen-view")).toBeHidden();

  await control(maya, "Share Screen").click();
  const screen = grace.locator("share-screen-view");
  await expect(screen).toContainText("Maya's shared screen");
  await screen.getByRole("button", { name: "Zoom" }).click();
  // Without `exact`, "2" would match any button of the view with a 2 in its name.
  await screen.getByRole("button", { name: "2", exact: true }).click();
  await expect(screen.getByRole("button", { name: "Zoom, 2x" })).toBeVisible();
  await control(maya, "Share Screen").click();
  await expect(screen).toBeHidden();

  await control(grace, "End Meeting").click();
  await expect(tile(maya, "Grace")).toBeHidden();

  // `control` matches whole names, so this can't hit a button called "End Meeting", by which the
  // guest above left alone.
  await control(maya, "End").click();
  await maya.getByRole("menuitem", { name: "End for everyone" }).click();
  await maya.getByRole("button", { name: "Yes" }).click();
  await expect(maya).toHaveURL("/dashboard");
  await expect(omar.getByRole("button", { name: "Join another event" })).toBeVisible();
});
