import type { Page } from "@playwright/test";
import { streamByWhip } from "./media/whip-sender.ts";
import { control, covers, createMeeting, join, start, withCamera } from "./meeting.ts";
import { expect, test } from "./people.ts";

/** Collects everything that a page is told over its sockets and by calls. */
function listenIn(page: Page) {
  const told: string[] = [];
  page.on("websocket", (socket) => socket.on("framereceived", ({ payload }) => told.push(String(payload))));
  page.on("response", (response) => {
    if (response.headers()["content-type"]?.includes("json"))
      response.text().then(
        (text) => told.push(text),
        () => {}, // the page has gone on
      );
  });
  return told;
}

async function copyStreamKey(player: Page) {
  await control(player, "More").click();
  await player.getByRole("menuitem", { name: "Audio & Video Settings" }).click();
  await player.getByRole("tab", { name: "Game Stream" }).click();
  await player.getByRole("button", { name: "Copy", exact: true }).click();
  await player.keyboard.press("Escape");
  return player.evaluate(() => navigator.clipboard.readText());
}

const gameOf = (page: Page, name: string) => page.getByRole("group", { name: `${name}’s game` });

/** Waits until new pictures of the game keep coming. */
async function seesGame(page: Page, name: string) {
  const frames = () =>
    gameOf(page, name)
      .locator("video")
      .first()
      .evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames)
      .catch(() => 0);
  let before = 0;
  const moves = async () => {
    const [last, now] = [before, await frames()];
    before = now;
    return last > 0 && now > last; // a connection that is made anew counts from 0
  };
  await expect.poll(moves).toBe(true);
}

test("friends watch each other's games, and nobody learns a key but the own", async ({ person, visitor }) => {
  const [ana, bo, cy] = [await person("Ana Lopez"), await person("Bo Chen"), await visitor()];
  const told = listenIn(cy);
  const event = { eventName: "Game night", isScheduleMode: false, isGamingMode: true };
  const meeting = await createMeeting(ana, event);
  await start(ana, meeting, withCamera);
  await join(bo, meeting, "Bo");
  const greeted = cy.getByRole("button", { name: "Sign in to show your game" }).waitFor();
  await join(cy, meeting, "Cy");
  await greeted;

  const [anasKey, bosKey] = [await copyStreamKey(ana), await copyStreamKey(bo)];
  const [anasProgram, bosProgram] = [await visitor(), await visitor()];
  await anasProgram.goto("/login");
  expect((await streamByWhip(anasProgram, anasKey)).status).toBe(201);
  expect((await streamByWhip(anasProgram, anasKey.slice(1))).status, "a wrong key").toBe(401);
  await control(ana, "Start Streaming").click();
  await seesGame(cy, "Ana");
  await expect(gameOf(cy, "Ana").locator(".who"), "games show laps and scores there").toHaveCSS("opacity", "0");
  expect((await streamByWhip(anasProgram, anasKey)).status, "a second stream").toBe(409);
  await expect(gameOf(cy, "Ana").locator("game-peer-webcam video")).toBeVisible();
  await gameOf(cy, "Ana").getByRole("button", { name: "Full screen" }).click();
  const wayOut = gameOf(cy, "Ana").getByRole("button", { name: "Minimize" });
  await expect(wayOut).toBeVisible();
  expect(await covers(cy, "game-peer-webcam", "game-stream-playback .keys button"), "the way out is free").toBe(false);
  await wayOut.click();

  await control(bo, "Start Streaming").click();
  await expect(gameOf(cy, "Bo").getByText("Waiting for Bo’s game…")).toBeVisible();
  await bosProgram.goto("/login");
  await streamByWhip(bosProgram, bosKey);
  await seesGame(cy, "Bo");
  await expect(gameOf(bo, "Ana").getByRole("button", { name: "Unmute" }), "who plays hears the own").toBeAttached();
  await cy.setViewportSize({ width: 390, height: 844 });
  await expect(gameOf(cy, "Bo").locator("audio"), "a phone plays the game in sight").toHaveJSProperty("muted", true);
  await expect(gameOf(cy, "Ana").locator("audio")).toHaveJSProperty("muted", false);
  await cy.setViewportSize({ width: 1280, height: 720 });

  await anasProgram.reload(); // her program has crashed
  await expect(gameOf(cy, "Ana").getByText("has stopped")).toBeVisible();
  await seesGame(cy, "Bo");
  await streamByWhip(anasProgram, anasKey);
  await seesGame(cy, "Ana");

  await control(bo, "Stop Streaming").click();
  await expect(gameOf(cy, "Bo")).toBeHidden();
  expect(told.join("\n")).toContain("addGameStream");
  for (const key of [anasKey, bosKey]) expect(told.join("\n")).not.toContain(key);
});
