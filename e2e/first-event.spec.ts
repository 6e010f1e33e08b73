import { expect, test } from "./people.ts";

test("from signing up to a conversation in less than a minute", async ({ visitor }) => {
  const maya = await visitor();
  const began = Date.now();
  await maya.goto("/signup");
  await maya.getByLabel("Full name").fill("Maya Lindqvist");
  await maya.getByLabel("Email").fill("maya@example.com");
  await maya.getByLabel("Password").fill("a good password");
  await maya.getByRole("button", { name: "Create account" }).click();
  await expect(maya.getByText("No events scheduled for today!")).toBeVisible();
  await maya.getByRole("button", { name: "Create event" }).click();
  await maya.getByRole("button", { name: /^Rapid/ }).click();
  await maya.getByRole("switch", { name: "Lobby locked" }).click();
  await maya.getByRole("button", { name: "Create And Start Event" }).click();
  await maya.getByRole("button", { name: "Start event" }).click();

  const guest = await visitor();
  await guest.goto(maya.url().replace("/room/", "/home/"));
  await guest.getByLabel("Full Name").fill("Grace Mbeki");
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
  await guest.getByRole("button", { name: "Join event", exact: true }).click();
  await expect(guest.locator("app-peer").filter({ hasText: "Maya" })).toBeVisible();
  await expect(maya.locator("app-peer").filter({ hasText: "Grace Mbeki" })).toBeVisible();
  expect(Date.now() - began).toBeLessThan(60_000);
});
