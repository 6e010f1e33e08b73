/*
 * Runs `npm start` as a user would, on an X display of its own, and watches what is left once the
 * window closes. Alone, the whole program ends with its window; with a friend in an event, the
 * window's processes go but the platform keeps answering until the command is ended.
 */
import { Extra } from "./crowd.ts";
import { DesktopApp, lend } from "./desktop-app.ts";
import { createMeeting } from "./meeting.ts";
import { expect, test as people } from "./people.ts";
import { Screen } from "./screen.ts";
import { newAccount } from "./visitors.ts";

const test = people.extend<{ app: DesktopApp }>({
  app: async ({ browserName: _ }, use, info) => {
    const screen = await Screen.open();
    // The screen closes after the app is given back, and also when that fails.
    await lend(new DesktopApp("", screen.name, ["npm", "start"]), use, info).finally(() => screen.close());
  },
});

test("npm start opens the sign-in page in a window, which takes everything along when it closes", async ({ app }) => {
  const page = await app.start();
  await expect(page.getByLabel("Password")).toBeVisible();
  // Read while the window is open, as there is no page to ask afterwards.
  const platform = await page.evaluate(() => window.vimo?.desktopRestUrl ?? "");
  expect((await fetch(platform)).ok).toBe(true);
  await page.close({ runBeforeUnload: true });
  expect(await app.ended()).toBe(0);
  await expect.poll(() => app.processes()).toEqual([]);
  await expect(fetch(platform)).rejects.toThrow();
});

test("friends stay in an event on their host's computer when the app closes, until its command is ended", async ({
  app,
}) => {
  const page = await app.start();
  const platform = await page.evaluate(() => window.vimo?.desktopRestUrl ?? "");
  const token = await newAccount({ url: platform }, "Maya Lindqvist");
  // Puts the session in place before `createMeeting` uses the page.
  await page.evaluate((jwt) => localStorage.setItem("jwt", jwt), token);
  const friend = await Extra.join(platform, await createMeeting(page), 0, token);
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => app.processes()).toEqual([]);
  // The app's processes are gone by now, so an answer shows that the platform still serves the
  // event.
  await friend.ask("getServerTime");
  await app.end();
  // Any response counts as being there, even one with an error status; only a failed connection
  // gives false.
  const isThere = () => fetch(platform).then(Boolean, () => false);
  await expect.poll(isThere).toBe(false);
});
