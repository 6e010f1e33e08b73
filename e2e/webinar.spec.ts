/*
 * Plays webinars from their creation to their end, with hosts and presenters who have accounts and
 * guests who just give a name. Most tests create the webinar with `webinarOf`, bring the stage in
 * with `goLive`, let guests in with `watch` and then check what arrives in the guests' pages. The
 * first test goes through the form instead, and takes the link from it. Slides are judged by the
 * video's frames and pixels, as a player that is visible may still show a frozen or an empty
 * picture.
 */
import { devices, type Page } from "@playwright/test";
import { control, createMeeting, type Meeting, seesAndHears } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";
import { openBrowser } from "./visitors.ts";

/**
 * Every address gets a comma behind it, the last one too, so two presenters give two addresses and
 * two commas. Without presenters the list is an empty string.
 */
const webinarOf = (host: Page, ...presenters: string[]) =>
  createMeeting(host, {
    isScheduleMode: false,
    isWebinarMode: true,
    presenterInviteList: presenters.map((name) => `${emailOf(name)},`).join(""),
  });

/** Brings the host and invited presenters in by their accounts. */
async function goLive(page: Page, { eventNumber, link }: Meeting) {
  // The session storage belongs to one tab and one origin. The page must therefore already be at
  // the app when this runs, and a new tab needs the number again.
  await page.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
  await page.goto(link.replace("/home/", "/room/"));
  await control(page, "Microphone").click();
  await control(page, "Camera").click();
}

/**
 * Needs just the link, so that it also works with one that was read from the form and has no
 * meeting object.
 */
async function watch(guest: Page, { link }: Pick<Meeting, "link">, name: string) {
  await guest.goto(link);
  await guest.getByLabel("Full Name").fill(name);
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
}

/** Whether new pictures of what is presented come within a second. */
const slidesMove = (page: Page) =>
  page.evaluate(async () => {
    // Without a player the count is 0 both times, so missing slides are reported as not moving
    // instead of throwing.
    const count = () =>
      document.querySelector<HTMLVideoElement>("presentation-player video")?.getVideoPlaybackQuality()
        .totalVideoFrames ?? 0;
    const before = count();
    await new Promise((next) => setTimeout(next, 1000));
    return count() > before;
  });

const slidesAreBlack = (page: Page) =>
  page.locator("presentation-player video").evaluate((video: HTMLVideoElement) => {
    // The whole picture is scaled down to a single pixel. One channel above zero is enough for
    // "not black": 12, 0, 0 gives false. Without a context all three are undefined, which counts
    // as black, so a failed look can't pass for a picture.
    const context = new OffscreenCanvas(1, 1).getContext("2d");
    context?.drawImage(video, 0, 0, 1, 1);
    const [red, green, blue] = context?.getImageData(0, 0, 1, 1).data ?? [];
    return !red && !green && !blue;
  });

/** Crashes a page, as if its window was gone from one moment to the next. */
async function crash(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  // The wait is set up before the command, or the crash could be missed. The command itself isn't
  // awaited, as a page that is gone may not answer, and its rejection is swallowed so that it
  // doesn't fail the test.
  const crashed = page.waitForEvent("crash");
  void devtools.send("Page.crash").catch(() => {});
  await crashed;
  await page.close();
}

const seesSlides = (page: Page) => expect.poll(() => slidesMove(page)).toBe(true);

test("a host makes a webinar in four steps and goes live before guests who need no device check", async ({
  person,
  visitor,
}) => {
  const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
  await hanna.getByRole("button", { name: "Create event" }).click();
  await hanna.getByRole("button", { name: /^Webinar/ }).click();
  await hanna.getByRole("radio", { name: /^Free Webinar/ }).check();
  await hanna.getByRole("button", { name: "Continue →" }).click();
  const form = hanna.getByRole("dialog", { name: "Schedule a webinar" });
  const next = () => form.getByRole("button", { name: "Continue" }).click();
  await form.getByLabel("Webinar Name").fill("Design systems that last");
  await expect(form.getByLabel("Webinar ID", { exact: true })).toHaveValue(/^\d+$/);
  await next();
  await form.getByLabel("Description").fill("How forty teams share one button.");
  await next();
  await form.getByLabel("Add presenters").fill("elena@example.com");
  // Of the three rows below the heading two are addresses, hence 2/100, and the alert names the
  // third. The presenter from the field above isn't counted among the participants.
  await form.getByLabel("File with participants").setInputFiles({
    name: "guests.csv",
    mimeType: "text/csv",
    buffer: Buffer.from("Email\nann@example.com\nnobody\nbob@example.com\n"),
  });
  await expect(form.getByRole("region", { name: "Participants" })).toContainText("2/100");
  await expect(form.getByRole("alert")).toHaveText(/Not an email address: nobody/);
  await next();
  await expect(form).toContainText("How forty teams share one button.");
  await expect(form).toContainText("2 people invited by email");
  await expect(form).toContainText("No mail server is set up");
  // Read while the form is still open, as it is hidden once the webinar is created.
  const link = await form.getByLabel("Webinar Link").inputValue();
  await form.getByRole("button", { name: "Create Webinar" }).click();
  await expect(form).toBeHidden();

  await hanna
    .getByRole("button", { name: /^start/i })
    .first()
    .click();
  await control(hanna, "Microphone").click();
  await control(hanna, "Camera").click();
  for (const [guest, name] of [
    [ana, "Ana"],
    [bo, "Bo"],
  ] as const) {
    await watch(guest, { link }, name);
    await seesAndHears(guest, "Hanna");
  }
  await expect(control(ana, "Microphone")).toHaveCount(0);
  await expect(ana.locator("app-peer")).toHaveCount(1); // Bo watches too, and nobody tells

  await control(hanna, /^Attendees/).click();
  await expect(hanna.getByText("Ana", { exact: true })).toBeVisible();
  await control(hanna, "End Meeting").click();
  await hanna.getByRole("menuitem", { name: "Leave Meeting" }).click();
  await hanna.getByRole("button", { name: "End webinar" }).click();
  await expect(ana.getByText("The webinar has been ended by host.")).toBeVisible();
});

test("all guests see and hear the whole stage, and its slides again after the presenter was offline", async ({
  backend,
  person,
  visitor,
}) => {
  const [hanna, elena] = [await person("Hanna Berg"), await person("Elena Rossi")];
  const samuel = await person("Samuel Brandt");
  const [ana, bo] = [await visitor(), await visitor({ ...devices["Pixel 7"], baseURL: backend.url })];
  const webinar = await webinarOf(hanna, "Elena Rossi", "Samuel Brandt");
  for (const page of [hanna, elena, samuel]) await goLive(page, webinar);
  await watch(ana, webinar, "Ana");
  await watch(bo, webinar, "Bo");
  for (const guest of [ana, bo]) await seesAndHears(guest, "Hanna", "Elena", "Samuel");

  await control(elena, "Share Screen").click();
  for (const guest of [ana, bo]) await seesSlides(guest);
  // Samuel tries to share while Elena does, and gets a dialog instead. Its one button is pressed
  // without a name, which works as long as there is no second one.
  await control(samuel, "Share Screen").click();
  await samuel.getByRole("alertdialog", { name: "Someone is sharing their screen" }).getByRole("button").click();

  await elena.context().setOffline(true);
  await expect(ana.getByText("Elena will be back in a moment…")).toBeVisible();
  await expect(ana.locator("presentation-player")).toBeVisible();
  // Frames may still arrive for a moment, so this polls until they stop. The last picture has to
  // stay visible then, neither removed nor replaced by black.
  await expect.poll(() => slidesMove(ana)).toBe(false);
  expect(await slidesAreBlack(ana)).toBe(false);
  await elena.context().setOffline(false);
  for (const guest of [ana, bo]) await seesSlides(guest);
});

test("a webinar goes on without its host, who comes back and takes a presenter off the stage", async ({
  person,
  visitor,
}) => {
  const [hanna, samuel, ana] = [await person("Hanna Berg"), await person("Samuel Brandt"), await visitor()];
  const webinar = await webinarOf(hanna, "Samuel Brandt");
  for (const page of [hanna, samuel]) await goLive(page, webinar);
  await watch(ana, webinar, "Ana");
  await seesAndHears(ana, "Hanna", "Samuel");

  await crash(hanna);
  await expect(ana.getByText("Hanna will be back in a moment…")).toBeVisible();
  await seesAndHears(ana, "Samuel");
  // The context outlived its crashed page and still holds Hanna's sign-in. The new tab visits the
  // dashboard first, because `goLive` writes to the session storage before it opens the room.
  const again = await hanna.context().newPage();
  await again.goto("/dashboard");
  await goLive(again, webinar);
  await seesAndHears(ana, "Hanna");
  // Two tiles, Hanna's and Samuel's: her return must take the place of the tile she left behind,
  // not add a third.
  await expect(ana.locator("app-peer")).toHaveCount(2);

  const tile = again.locator("app-peer", { hasText: "Samuel" });
  await tile.hover();
  await tile.getByRole("button", { name: /^Actions for/ }).click();
  await again.getByRole("menuitem", { name: "Remove presenter" }).click();
  await again.getByRole("button", { name: "Yes, Make It" }).click();
  await expect(ana.locator("app-peer")).toHaveCount(1);
  // Samuel's own page loses the controls of the stage too, not just his tile at the guests.
  await expect(control(samuel, "Microphone")).toHaveCount(0);
});

test("who comes in without a click turns the sound on with one", async ({ person, visitor }) => {
  const hanna = await person("Hanna Berg");
  const webinar = await webinarOf(hanna);
  await goLive(hanna, webinar);
  // With this policy Chromium keeps sound back until the user has acted on the page, which is the
  // state this test needs.
  const browser = await openBrowser("--autoplay-policy=document-user-activation-required"); // as users have it
  const desk = await visitor({}, browser); // Hanna's other computer
  const token = await hanna.evaluate(() => localStorage.getItem("jwt"));
  // Runs before the page's own scripts, so the very first load already finds Hanna's sign-in.
  await desk.addInitScript((jwt) => localStorage.setItem("jwt", jwt ?? ""), token);
  const devtools = await desk.context().newCDPSession(desk);
  await desk.goto(webinar.link.replace("/home/", "/room/"));
  // Playwright's own `evaluate` would count as a click of the page's user.
  const expression = "document.body.innerText.includes('Turn on sound')";
  const asksForClick = async () => (await devtools.send("Runtime.evaluate", { expression })).result.value as boolean;
  await expect.poll(asksForClick).toBe(true);
  await desk.getByRole("button", { name: "Turn on sound" }).click();
  await seesAndHears(desk, "Hanna");
  await browser.close();
});
