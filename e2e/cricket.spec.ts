import { filmsApart } from "./film-clock.ts";
import { control, createMeeting, join, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

test.slow(); // several browsers with films

test("a host plays a match to everybody from its score card", async ({ person, visitor, backend }) => {
  const hanna = await person("Hanna Berg");
  const [ana, bo] = [await visitor(), await visitor()];
  const partyLink = `${backend.url}/streams/match/match.m3u8`;
  const match = { eventName: "Final replay", isScheduleMode: false, isWatchPartyMode: true, linkType: "cricket" };
  const meeting = await createMeeting(hanna, { ...match, partyLink });
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");

  for (const page of [hanna, ana]) {
    await expect(page.getByText("Both team's highlights")).toBeVisible();
    await page.getByRole("button", { name: "Score Card" }).click();
  }
  await hanna.getByRole("button", { name: "Amara Singh's 2nd six" }).click();
  for (const page of [hanna, ana]) {
    await expect(page.locator("celebration-badge")).toHaveText("6");
    const six = page.getByRole("button", { name: "Amara Singh's 2nd six" });
    await expect(six).toHaveAttribute("aria-pressed", "true");
    await expect(page.getByText("/ 00:00:20")).toBeVisible();
  }

  await test.step("who looks at the other team disturbs nobody", async () => {
    await ana.getByRole("radio", { name: "Northern Lights" }).click();
    await expect(ana.getByRole("button", { name: "Luca Moretti's 3rd wicket" })).toBeDisabled();
    await expect(hanna.getByRole("button", { name: "Amara Singh's 2nd six" })).toBeVisible();
  });

  await test.step("a clip that isn't there is told, and the old one goes on", async () => {
    await hanna.route("**/_FOUR_*", (route) => route.fulfill({ status: 404 }));
    await hanna.getByRole("button", { name: "Watch 4's" }).click();
    await expect(hanna.getByText("These highlights are not ready yet")).toBeVisible();
    await hanna.getByRole("button", { name: "Got it" }).click();
    await expect(ana.getByText("Amara Singh's 2nd six", { exact: true })).toBeVisible();
    await hanna.unroute("**/_FOUR_*");
  });

  await test.step("a late guest is in the running clip with the others", async () => {
    await hanna.getByRole("button", { name: "Watch 4's" }).click();
    await join(bo, meeting, "Bo");
    await expect(bo.getByText("Harbour City team's fours")).toBeVisible();
    await expect
      .poll(async () => (await filmsApart([hanna, ana, bo], "cricketinbdexerVideo")).apart, { timeout: 20_000 })
      .toBeLessThan(100);
  });

  await test.step("a co-host takes over", async () => {
    await control(hanna, /^Attendees/).click();
    await hanna.getByRole("button", { name: "Actions for Ana" }).click();
    await hanna.getByRole("menuitem", { name: "Make Host" }).click();
    await ana.getByRole("button", { name: "Luca Moretti's all wickets" }).click();
    for (const page of [hanna, bo]) await expect(page.getByText("Luca Moretti's all wickets")).toBeVisible();
  });
});
