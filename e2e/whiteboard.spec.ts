import type { Page } from "@playwright/test";
import { control, createMeeting, join, start } from "./meeting.ts";
import { expect, test } from "./people.ts";

test.slow(); // several browsers with cameras

type Place = readonly [x: number, y: number];

/** Where a place of the board, 1600 wide and 900 high, lies on this page. */
async function onPage(page: Page, [x, y]: Place) {
  const box = await page.locator("#canSvg").boundingBox();
  if (!box) throw new Error("There is no board");
  return [box.x + (x * box.width) / 1600, box.y + (y * box.height) / 900] as const;
}

async function drag(page: Page, from: Place, ...way: Place[]) {
  await page.mouse.move(...(await onPage(page, from)));
  await page.mouse.down();
  for (const place of way) await page.mouse.move(...(await onPage(page, place)), { steps: 5 });
  await page.mouse.up();
}

const strokes = (page: Page) => page.locator("#svg path[id^=pencil]");

const boardTest = test.extend<{ people: { hanna: Page; ana: Page; bo: Page } }>({
  people: async ({ person, visitor }, use) => {
    const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
    const meeting = await createMeeting(hanna);
    await start(hanna, meeting);
    await join(ana, meeting, "Ana", false);
    await join(bo, meeting, "Bo", false);
    await control(hanna, "WhiteBoard").click();
    await hanna.getByRole("combobox", { name: "Select more contributors" }).click();
    await hanna.getByRole("option", { name: "Ana" }).click();
    await hanna.getByRole("button", { name: "Start", exact: true }).click();
    await use({ hanna, ana, bo });
  },
});

boardTest("the host and a guest draw on one board, another one asks to", async ({ people: { hanna, ana, bo } }) => {
  await drag(ana, [200, 200], [400, 300], [600, 200]);
  await drag(hanna, [200, 500], [600, 600]);
  for (const page of [hanna, ana, bo]) await expect(strokes(page)).toHaveCount(2);

  await drag(bo, [800, 200], [900, 300]);
  await bo.getByRole("button", { name: "Request Access" }).click();
  await hanna.getByText("View Request").click();
  await hanna.getByRole("button", { name: "Allow Access" }).first().click();
  await expect(bo.getByRole("toolbar", { name: "Board tools" })).toBeVisible();
  await drag(bo, [800, 200], [900, 300]);
  for (const page of [hanna, ana, bo]) await expect(strokes(page)).toHaveCount(3);

  await ana.getByRole("button", { name: "Clear board" }).click();
  for (const page of [hanna, ana, bo]) await expect(strokes(page)).toHaveCount(0);
  await ana.getByRole("button", { name: "Undo" }).click();
  for (const page of [hanna, ana, bo]) await expect(strokes(page)).toHaveCount(3);

  await hanna.getByRole("button", { name: "End board" }).click();
  await hanna.getByRole("alertdialog").getByRole("button", { name: "End board" }).click();
  for (const page of [hanna, ana, bo]) await expect(page.locator("#canSvg")).toHaveCount(0);
});
