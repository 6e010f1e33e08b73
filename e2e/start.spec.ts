import { DesktopApp } from "./desktop-app.ts";
import { expect, test } from "./people.ts";
import { Screen } from "./screen.ts";

test("npm start opens the sign-in page in a window, which takes everything along when it closes", async () => {
  const screen = await Screen.open();
  const app = new DesktopApp("", screen.name, ["npm", "start"]);
  try {
    const page = await app.start();
    await expect(page.getByLabel("Password")).toBeVisible();
    const platform = await page.evaluate(() => window.vimo?.desktopRestUrl ?? "");
    expect((await fetch(platform)).ok).toBe(true);
    await page.close({ runBeforeUnload: true });
    expect(await app.ended()).toBe(0);
    expect(app.processes()).toEqual([]);
    await expect(fetch(platform)).rejects.toThrow();
  } finally {
    await app.remove();
    screen.close();
  }
});
