/*
 * Lets three people draw on one whiteboard and checks that their boards end up equal despite lost
 * connections, a killed back end and a reload. The fixture brings everyone into the meeting and
 * gives both guests the right to draw. Places are given in the board's own units, and `onPage`
 * turns them into mouse positions for each page. The steps of the test build on each other: the
 * strokes of earlier ones are counted again later.
 */
import type { Page } from "@playwright/test";
import { control, createMeeting, enterDeviceCheck } from "./meeting.ts";
import { expect, test } from "./people.ts";

type Place = readonly [x: number, y: number];

/** Where a place of the board, 1600 wide and 900 high, lies on this page. */
async function onPage(page: Page, [x, y]: Place) {
  // Measured anew for each place, as the board may move or change its size. On a board 800 wide
  // that starts at 100, x = 400 lies at 100 + 400 * 800 / 1600 = 300.
  const box = await page.locator("#canSvg").boundingBox();
  if (!box) throw new Error("There is no board");
  return [box.x + (x * box.width) / 1600, box.y + (y * box.height) / 900] as const;
}

/**
 * Leaves the button down, so that a test can let something happen in the middle of a stroke.
 * `drag` is the same with the release.
 */
async function press(page: Page, from: Place, ...way: Place[]) {
  await page.mouse.move(...(await onPage(page, from)));
  await page.mouse.down();
  for (const place of way) await page.mouse.move(...(await onPage(page, place)), { steps: 3 });
}
async function drag(page: Page, from: Place, ...way: Place[]) {
  await press(page, from, ...way);
  await page.mouse.up();
}

const tool = (page: Page, name: string) =>
  page.getByRole("toolbar", { name: "Board tools" }).getByRole("button", { name, exact: true });
const strokes = (page: Page) => page.locator("#canSvg path[id^=pencil]");

/** Everything on a board, as it is drawn. */
const drawing = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll("#canSvg [id*='-']")].map((element) => {
      // Works on a copy so that the board itself stays untouched. Who may edit a text differs from
      // page to page, so that attribute is left out of the comparison.
      const copy = element.cloneNode(true) as Element;
      for (const part of copy.querySelectorAll("[contenteditable]")) part.removeAttribute("contenteditable");
      return copy.outerHTML;
    }),
  );

interface People {
  hanna: Page;
  ana: Page;
  bo: Page;
}
const boardTest = test.extend<{ people: People }>({
  people: async ({ person, visitor }, use) => {
    const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
    const meeting = await createMeeting(hanna);
    const enter = (page: Page) => page.getByRole("button", { name: /^(join|start) event$/i }).click();
    await hanna.evaluate((number) => sessionStorage.setItem("lseid", number), meeting.eventNumber);
    await hanna.goto(meeting.link.replace("/home/", "/room/"));
    await enter(hanna);
    for (const [guest, name] of [
      [ana, "Ana"],
      [bo, "Bo"],
    ] as const) {
      await enterDeviceCheck(guest, meeting, name);
      await enter(guest);
    }
    await control(hanna, "WhiteBoard").click();
    // The guests get their access in two ways: Hanna picks Ana before the start, while Bo has to
    // ask and is let in. The last check waits until Bo really has the tools.
    await hanna.getByRole("combobox", { name: "Select more contributors" }).click();
    await hanna.getByRole("option", { name: "Ana" }).click();
    await hanna.getByRole("button", { name: "Start", exact: true }).click();
    await bo.getByRole("button", { name: "Request Access" }).click();
    await hanna.getByText("View Request").click();
    await hanna.getByRole("button", { name: "Allow Access" }).first().click();
    await expect(tool(bo, "Draw")).toBeVisible();
    await use({ hanna, ana, bo });
  },
});

boardTest("three people's boards stay equal, whatever happens to their pages", async ({ people, backend }) => {
  const { hanna, ana, bo } = people;
  const all = Object.values(people);

  // One writes, one draws, and one loses the connection in the middle of a stroke.
  await tool(ana, "Sticky note").click();
  await ana.mouse.click(...(await onPage(ana, [400, 300])));
  await ana.keyboard.type("Pricing first");
  // Bo's button stays down from here until the connection is back.
  await press(bo, [700, 200], [800, 300]);
  const end = await onPage(bo, [1100, 300]);
  await bo.context().setOffline(true);
  // Drawing goes on after the page has noticed the loss, so the rest of the stroke is truly made
  // offline.
  await expect(bo.getByText("Connection lost")).toBeVisible();
  await bo.mouse.move(...end, { steps: 3 });
  await drag(hanna, [700, 600], [900, 700]);
  await bo.context().setOffline(false);
  await bo.mouse.up();
  for (const page of all) {
    await expect(strokes(page)).toHaveCount(2);
    await expect(page.locator("#canSvg")).toContainText("Pricing first");
  }
  // Bo's stroke runs from 700 to 1100 and is 400 wide, but just 100 of that was drawn online.
  // Hanna's is 200 wide, so a width above 380 shows that the offline part arrived.
  const reach = () =>
    strokes(hanna).evaluateAll((all) => Math.max(...all.map((one) => (one as SVGPathElement).getBBox().width)));
  await expect.poll(reach, "what was drawn meanwhile").toBeGreaterThan(380);

  // A text box is made larger before anything stands in it.
  await tool(ana, "Text").click();
  await drag(ana, [100, 500], [300, 560]);
  // Starts at the corner where the first drag ended, and so pulls the empty box larger.
  await drag(ana, [300, 560], [600, 660]);
  await ana.keyboard.type("Agenda");
  await expect(hanna.locator("#canSvg")).toContainText("Agenda");

  // Two people pull at one object, which ends in one place.
  await tool(ana, "Lines and shapes").click();
  await ana.getByRole("button", { name: "Rectangle" }).click();
  await drag(ana, [1000, 100], [1200, 300]);
  await expect(hanna.locator("#canSvg rect[id^=rectangle]")).toBeVisible();
  await tool(hanna, "Select").click();
  // Both take hold of the rectangle's upper edge, at y = 100, and pull different ways at once.
  // Where it ends is left open; the comparison at the end demands that it is the same place for
  // everyone.
  await Promise.all([drag(hanna, [1100, 102], [1300, 400]), drag(ana, [1100, 102], [1000, 500])]);

  // A key that corrects text doesn't clear the board when the focus is elsewhere.
  await control(hanna, "Microphone").focus();
  await hanna.keyboard.press("Control+a");
  // Had this cleared the board, the count of three strokes further down would fail.
  await hanna.keyboard.press("Backspace");

  // The back end dies while Hanna draws, and Bo reloads.
  await tool(hanna, "Draw").click();
  await press(hanna, [200, 600], [300, 700]);
  await backend.kill();
  // The stroke ends while the back end is down. It must still become the third one on every board,
  // also on Bo's, which is loaded afresh.
  await hanna.mouse.up();
  await backend.start();
  await bo.reload();
  await bo.getByRole("button", { name: "Join event", exact: true }).click();
  for (const page of all) await expect(strokes(page)).toHaveCount(3);

  await tool(ana, "Clear board").click();
  for (const page of all) await expect(strokes(page)).toHaveCount(0);
  // One undo by Ana has to bring back all three strokes, though none of them is hers.
  await ana.getByRole("button", { name: "Undo" }).click();
  for (const page of all) await expect(strokes(page)).toHaveCount(3);

  for (const guest of [ana, bo])
    await expect(async () => expect(await drawing(guest)).toEqual(await drawing(hanna))).toPass();
});
