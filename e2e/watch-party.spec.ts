import type { Page } from "@playwright/test";
import { filmsApart } from "./film-clock.ts";
import { createMeeting, join, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

test.slow(); // four browsers with cameras and a film

const party = (host: Page, linkType: string, partyLink: string) =>
  createMeeting(host, { eventName: "Film club", isScheduleMode: false, isWatchPartyMode: true, linkType, partyLink });

/** All of them see the same picture, beyond a place in the film, in seconds. */
const seeTheSame = (pages: readonly Page[], beyond: number, videoId?: string) =>
  expect
    .poll(
      async () => {
        const { apart, position } = await filmsApart(pages, videoId);
        return position >= beyond && apart < 100;
      },
      { timeout: 20_000 },
    )
    .toBe(true);

const jump = (host: Page, seconds: number) =>
  host.getByRole("slider", { name: "Position" }).evaluate((bar: HTMLInputElement, value) => {
    bar.value = String(value);
    bar.dispatchEvent(new Event("change"));
  }, seconds);

test("friends see one film at the same moment, whatever happens to them", async ({ person, visitor, backend }) => {
  const hanna = await person("Hanna Berg");
  const [ana, bo, cy] = [await visitor(), await visitor(), await visitor()];
  const meeting = await party(hanna, "HLS", `${backend.url}/streams/film/film.m3u8`);
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await join(bo, meeting, "Bo");

  await hanna.getByRole("button", { name: "Play for everyone" }).click();
  await seeTheSame([hanna, ana, bo], 1);
  await jump(hanna, 60);
  await seeTheSame([hanna, ana, bo], 60);
  await join(cy, meeting, "Cy");
  await ana.reload();
  await ana.getByRole("button", { name: "Join event" }).click();
  await seeTheSame([hanna, ana, bo, cy], 60);

  await ana.getByRole("button", { name: "Pause", exact: true }).click();
  await seeTheSame([hanna, bo, cy], 62);
  await ana.getByRole("button", { name: "Back to everyone" }).click();
  await seeTheSame([hanna, ana, bo, cy], 62);

  await bo.context().setOffline(true);
  await expect(bo.getByText("Connection lost")).toBeVisible({ timeout: 30_000 });
  await seeTheSame([hanna, ana, cy], 62);
  await bo.context().setOffline(false);
  await expect(bo.getByText("Connection lost")).toBeHidden({ timeout: 30_000 });
  await seeTheSame([hanna, ana, bo, cy], 62);

  await backend.kill();
  await backend.start();
  for (const page of [hanna, ana, bo, cy])
    await expect(page.getByText("Connection lost")).toBeHidden({ timeout: 30_000 });
  await seeTheSame([hanna, ana, bo, cy], 62);
  await hanna.getByRole("button", { name: "Pause for everyone" }).click();
  await expect(ana.getByText("Paused by the host")).toBeVisible();
  await seeTheSame([hanna, ana, bo, cy], 62);
});

test("a karaoke night changes singers for everybody", async ({ person, visitor, backend }) => {
  const [hanna, ana] = [await person("Hanna Berg"), await visitor()];
  const meeting = await party(hanna, "karaoke", `${backend.url}/streams/karaoke/karaoke.m3u8`);
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await hanna.getByRole("button", { name: "Full Event" }).click();
  await hanna.getByRole("button", { name: "Play Priya Raman" }).click();
  await expect(ana.getByRole("button", { name: "Priya Raman" })).toBeVisible();
  await seeTheSame([hanna, ana], 0.5, "karaokeinbdexerVideo");
  await expect(ana.getByText("/ 00:00:24")).toBeVisible(); // her songs alone
  await hanna.getByRole("complementary").getByRole("button", { name: "Full Event" }).click();
  await expect(ana.getByText("/ 00:03:00")).toBeVisible();
  await seeTheSame([hanna, ana], 0.5, "karaokeinbdexerVideo");
});
