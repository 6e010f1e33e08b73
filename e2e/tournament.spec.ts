/*
 * Follows a tournament from its creation to its end through four people: a host, two players and a
 * viewer without an account. Teams sign up through a form, a player streams a game from outside
 * the page, and the viewer moves between the teams. Each part needs the one before it: the links
 * come from the host's dialog, the stream key from the player's page, and ending a team comes
 * before ending the whole tournament.
 */
import type { Page } from "@playwright/test";
import { streamByWhip } from "./media/whip-sender.ts";
import { control, passDeviceCheck } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";

/**
 * Fills in the public form for one team. Each call loads the form anew, so the wait for the
 * confirmation at the end keeps the next call from cutting off a sign-up that is still being sent.
 */
async function signUp(page: Page, link: string, team: string, players: string[]) {
  await page.goto(link);
  await page.getByLabel("Team name").fill(team);
  for (const [index, name] of players.entries()) {
    // The form begins with one empty player, so index 0 adds none. The groups are numbered from 1:
    // index 1 presses the button and then fills "Player 2".
    if (index) await page.getByRole("button", { name: "Add player" }).click();
    const player = page.getByRole("group", { name: `Player ${String(index + 1)}` });
    await player.getByLabel("Name").fill(name);
    await player.getByLabel("Email").fill(emailOf(name));
  }
  await page.getByRole("button", { name: "Sign up" }).click();
  await expect(page.getByText(`${team} has signed up`)).toBeVisible();
}

const enter = (page: Page, team: string) => page.getByRole("button", { name: `Enter ${team}` }).click();

test("teams sign up for a tournament, and viewers go from one to the other", async ({ person, visitor }) => {
  const [hanna, ana, bo, vic] = [
    await person("Hanna Berg"),
    await person("Ana Lopez"),
    await person("Bo Chen"),
    await visitor(),
  ];
  await hanna.getByRole("button", { name: "Create event" }).first().click();
  await hanna.getByRole("button", { name: /^Tournament/ }).click();
  await hanna.getByLabel("Tournament name").fill("Harbour Cup");
  // The link is read while the form is still open, and the viewer enters by it much later.
  const link = await hanna.getByLabel("Event Link").inputValue();
  await hanna.getByRole("button", { name: "Create Tournament" }).click();
  await hanna.getByRole("button", { name: "Copy RSVP Form Link" }).click();
  // The form's link is taken from the clipboard, so the copy button is tested along with it.
  const form = await hanna.evaluate(() => navigator.clipboard.readText());

  await signUp(vic, form, "Foxes", ["Ana Lopez"]);
  await signUp(vic, form, "Owls", ["Bo Chen"]);
  // The odd team out: Cleo has no account, and Ana already plays for the Foxes. The other two are
  // approved without the host, while this one needs her press.
  await signUp(vic, form, "Hares", ["Cleo Unknown", "Ana Lopez"]);

  const dialog = hanna.getByRole("dialog", { name: "Edit Tournament" });
  await expect(dialog.getByRole("button", { name: "Hares" }), "teams show as they come").toBeVisible();
  await dialog.getByRole("button", { name: "Close" }).click();
  await hanna.getByRole("button", { name: "Teams", exact: true }).first().click();
  for (const team of ["Foxes", "Owls"])
    await expect(hanna.getByRole("button", { name: team }).getByText("Approved")).toBeVisible();
  await hanna.getByRole("button", { name: "Hares" }).click();
  await hanna.getByRole("button", { name: "Approve Team" }).click();
  await expect(hanna.getByRole("row", { name: "Cleo Unknown" }).getByText("No verified account")).toBeVisible();

  const team = await test.step("the events of the teams follow the tournament", async () => {
    const end = hanna.getByRole("textbox", { name: "End time" });
    // Changes the last digit of the minutes, so that the time is surely a new one and still valid:
    // "9:25 PM" becomes "9:26 PM", and "9:29 PM" becomes "9:20 PM". The tens stay as they are, so
    // the minutes can't pass 59.
    const moved = (await end.inputValue()).replace(/\d (?=[AP]M)/, (minute) => `${String((Number(minute) + 1) % 10)} `);
    await end.fill(moved);
    await end.blur();
    await hanna.getByRole("button", { name: "Update Tournament" }).click();
    await expect(hanna.getByText("Tournament updated")).toBeVisible();
    await ana.reload();
    await ana.getByRole("tab", { name: /Invitations/ }).click();
    const invitation = ana.getByRole("tabpanel").getByRole("listitem").filter({ hasText: "Foxes" });
    // Ana's invitation must show the host's new end time, which proves that the team's event moved
    // with the tournament.
    await expect(invitation.getByText(moved)).toBeVisible();
    return invitation;
  });

  await team.getByRole("button", { name: "Start Streaming" }).click();
  await passDeviceCheck(ana);
  await control(ana, "Start Streaming").click();
  const key = await ana
    .evaluate(() => 0)
    .then(async () => {
      await ana.getByRole("button", { name: "Show my stream key" }).click();
      await ana.getByRole("button", { name: "Copy", exact: true }).click();
      await ana.keyboard.press("Escape");
      return ana.evaluate(() => navigator.clipboard.readText());
    });
  // Bo's page sends the picture, but with Ana's key, so it must appear as Ana's game.
  await streamByWhip(bo, key);

  await vic.goto(link);
  await vic.getByLabel("Full Name").fill("Vic");
  await vic.getByRole("button", { name: "Join Event", exact: true }).click();
  // Vic opens the microphone before joining. The check further down that it is still pressed shows
  // that going from team to team leaves it on.
  await vic.getByRole("button", { name: "Unmute microphone" }).click();
  await vic.getByRole("button", { name: "Join event", exact: true }).click();
  const foxes = vic.getByRole("listitem").filter({ hasText: "Foxes" });
  await expect(foxes.getByText("Live")).toBeVisible();
  await enter(vic, "Owls");
  await expect(vic.getByText("No Players are streaming in this team.")).toBeVisible();

  // Dropping the viewer's own tile on a team is another way in, beside the "Enter" button used for
  // the Owls.
  await vic.locator(".tile").dragTo(foxes);
  const game = vic.getByRole("group", { name: "Ana’s game" }).locator("video").first();
  await expect(game).toBeVisible();
  await expect(control(vic, "Microphone").and(vic.locator("[aria-pressed=true]"))).toBeVisible();
  await expect(control(vic, "Start Streaming"), "who watches doesn't play").toBeHidden();

  // Cuts off the viewer's whole context. The game has to come back without a press once the line
  // is there again.
  await vic.context().setOffline(true);
  await expect(vic.getByText("Connection lost")).toBeVisible();
  await vic.context().setOffline(false);
  await expect(game).toBeVisible();

  await control(vic, "All teams").click();
  // Vic was the one viewer of the Foxes, so leaving must bring the count down to 0, and entering
  // again must still work.
  await expect(foxes.getByText("0 Viewers")).toBeVisible();
  await enter(vic, "Foxes");
  await expect(game).toBeVisible();

  // Ends whatever the host is in at the moment: the team's event at the first call, the tournament
  // at the second. The last button's name differs between them, so the pattern takes both.
  const endForEveryone = async () => {
    await control(hanna, "End").click();
    await hanna.getByRole("menuitem", { name: "End for everyone" }).click();
    await hanna.getByRole("button", { name: /^End (event|tournament)$/ }).click();
  };
  const card = hanna.getByRole("listitem").filter({ has: hanna.getByRole("heading", { name: "Harbour Cup" }) });
  await card.getByRole("button", { name: "Start Event" }).click();
  await hanna.getByRole("button", { name: "Unmute microphone" }).click();
  await hanna.getByRole("button", { name: /^(join|start) event$/i }).click();
  await enter(hanna, "Foxes");
  // The host has to be inside the team before ending, or "End" would concern the whole tournament.
  await expect(hanna.getByRole("heading", { name: "Foxes" })).toBeVisible();
  await endForEveryone();
  await expect(foxes, "the tournament goes on").toBeVisible();
  // Vic was watching the Foxes and is led back to the tournament, not out of it.
  await expect(vic.getByRole("heading", { name: "Harbour Cup" })).toBeVisible();

  await expect(hanna.getByText("Choose a team to watch")).toBeVisible();
  await endForEveryone();
  await expect(vic.getByText("The host has ended this tournament.")).toBeVisible();
  await expect(hanna.getByRole("heading", { name: "Harbour Cup" })).toBeVisible();
});
