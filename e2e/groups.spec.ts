import type { Page } from "@playwright/test";
import { reaching, turnAway, watchConnections } from "./media/streams.ts";
import {
  control,
  createMeeting,
  hearsOnly,
  join,
  perceive,
  smallWindow,
  start,
  switchGroupsOn,
  withCamera,
} from "./meeting.ts";
import { expect, test } from "./people.ts";

const tile = (page: Page, name: string) => page.locator("person-tile").filter({ hasText: name });
/** The header of the group that somebody's first tile is in. */
const groupOf = (page: Page, name: string) =>
  page.locator(".cell").filter({ hasText: name }).locator("group-name-panel");

test("five people in two groups: each hears their own, walks over, asks at a locked door", async ({
  person,
  visitor,
}) => {
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna, { layout: "rectangle" });
  await watchConnections(hanna);
  await start(hanna, meeting);
  const [ana, bo, cy, di] = [await visitor(), await visitor(), await visitor(), await visitor(smallWindow)];
  await join(ana, meeting, "Ana", withCamera);
  await join(bo, meeting, "Bo");
  await join(cy, meeting, "Cy");
  await join(di, meeting, "Di");

  await switchGroupsOn(hanna);
  await control(ana, "New group").click();
  await groupOf(bo, "Ana")
    .getByRole("button", { name: /^Actions/ })
    .click();
  await bo.getByRole("menuitem", { name: "Join Group" }).click();
  await hearsOnly(bo, "Ana");

  await tile(cy, "Cy").hover();
  await cy.mouse.down();
  await tile(cy, "Ana").hover({ force: true }); // under the tile that is held
  await cy.mouse.up();
  await hearsOnly(cy, "Ana", "Bo");
  await hearsOnly(hanna, "Di");
  await expect.poll(() => reaching(hanna, "audio")).toBe(1);
  await expect(tile(hanna, "Ana").locator("video")).toBeVisible(); // seen from afar, not heard

  await test.step("a page that nobody looks at gets sound alone", async () => {
    expect(await reaching(hanna, "video")).toBe(1);
    await turnAway(hanna);
    await expect.poll(() => reaching(hanna, "video")).toBe(0);
    expect(await reaching(hanna, "audio")).toBe(1);
    await turnAway(hanna, false);
    await expect.poll(() => reaching(hanna, "video")).toBe(1);
  });

  await ana.getByRole("button", { name: /^Rename/ }).focus();
  await ana.keyboard.down("Enter");
  await expect(ana.getByRole("textbox", { name: "Group name" })).toBeFocused();
  await ana.keyboard.up("Enter");
  await ana.keyboard.type("Garden");
  await ana.keyboard.press("Enter");
  await expect(ana.getByRole("button", { name: "Rename Garden" })).toBeFocused();

  await ana.getByRole("button", { name: "Lock Group" }).click();
  await expect(groupOf(di, "Ana").getByLabel("Locked Group")).toBeVisible();
  await groupOf(di, "Ana")
    .getByRole("button", { name: /^Actions/ })
    .click();
  await di.getByRole("menuitem", { name: "Request to Join Group" }).click();
  await ana.getByRole("button", { name: "Accept" }).click();
  await hearsOnly(di, "Ana", "Bo", "Cy");
  await expect(bo.getByRole("button", { name: "Accept" })).toBeHidden(); // one answer is enough
  await hearsOnly(hanna);
  await expect.poll(() => reaching(hanna, "audio")).toBe(0);

  await control(cy, /^Lobby/).press("Enter");
  await cy.getByRole("button", { name: "Go to lobby" }).press("Enter");
  await expect(cy.getByRole("region", { name: /^Lobby/ }).locator("app-me")).toBeVisible();
  await hearsOnly(ana, "Bo", "Di");
});

test("screen and camera for the own group follow who walks, and an announcement reaches everybody", async ({
  person,
  visitor,
}) => {
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna, { layout: "rectangle" });
  await start(hanna, meeting);
  const [ana, bo, cy] = [await visitor(), await visitor(), await visitor()];
  await join(ana, meeting, "Ana", withCamera);
  await join(bo, meeting, "Bo");
  await join(cy, meeting, "Cy");
  await switchGroupsOn(hanna);
  const walk = async (page: Page, to: string) => {
    await groupOf(page, to)
      .getByRole("button", { name: /^Actions/ })
      .click();
    await page.getByRole("menuitem", { name: "Join Group" }).click();
  };
  const keepForGroup = async (on: boolean) => {
    for (const [menu, box] of [
      ["Choose camera and background", "Only my group sees my video"],
      ["Share a video, and choose who sees my screen", "Only my group sees my screen"],
    ] as const) {
      await ana.getByRole("button", { name: menu }).click();
      await ana.getByRole("checkbox", { name: box }).click();
      await expect(ana.getByRole("checkbox", { name: box })).toBeChecked({ checked: on });
      await ana.keyboard.press("Escape");
    }
  };
  /** Whether Ana's camera moves on a page, and whether her screen is large there. */
  const seesOfAna = async (page: Page) => {
    const isLarge = await page.locator("share-screen-view").filter({ hasText: "Ana's shared screen" }).isVisible();
    return { camera: ((await perceive(page))["Ana"]?.frames ?? 0) > 0, isLarge };
  };
  const [everything, nothing] = [
    { camera: true, isLarge: true },
    { camera: false, isLarge: false },
  ];

  await control(ana, "New group").click();
  await keepForGroup(true);
  await control(ana, "Share Screen").click();
  await walk(cy, "Ana");
  await expect.poll(() => seesOfAna(cy)).toEqual(everything);
  await expect.poll(() => seesOfAna(bo)).toEqual(nothing);
  await walk(bo, "Ana");
  await expect.poll(() => seesOfAna(bo)).toEqual(everything);
  await walk(cy, "Hanna");
  await expect.poll(() => seesOfAna(cy)).toEqual(nothing);
  await keepForGroup(false);
  await expect.poll(() => seesOfAna(cy)).toEqual({ camera: true, isLarge: false });
  await walk(ana, "Hanna");
  await expect.poll(() => seesOfAna(cy)).toEqual(everything);
  await expect.poll(() => seesOfAna(bo)).toEqual({ camera: true, isLarge: false });

  await hanna.getByRole("button", { name: "Actions for Group 1" }).click();
  await hanna.getByRole("menuitem", { name: "Make Group Anonymous" }).click();
  await expect(tile(bo, "Hanna")).toHaveCount(0);
  await control(hanna, "Announcement").click();
  await hearsOnly(bo, "Hanna");
});

test("a conference: everybody hears the stage, and besides it their own group", async ({ person, visitor }) => {
  const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
  const meeting = await createMeeting(hanna, { isConferenceMode: true });
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await join(bo, meeting, "Bo");
  await expect(bo.getByRole("region", { name: "Stage" })).toContainText("Hanna");
  await hearsOnly(bo, "Hanna");

  await switchGroupsOn(hanna);
  await groupOf(bo, "Ana")
    .getByRole("button", { name: /^Actions/ })
    .click();
  await bo.getByRole("menuitem", { name: "Join Group" }).click();
  await hearsOnly(bo, "Ana", "Hanna");
});

test("what somebody presents on a conference's stage is seen by all, in every group and by who comes late", async ({
  person,
  visitor,
}) => {
  const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
  const meeting = await createMeeting(hanna, { isConferenceMode: true });
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await switchGroupsOn(hanna);
  await control(hanna, "Share Screen").click();
  await join(bo, meeting, "Bo");
  for (const page of [ana, bo]) {
    const presented = page.locator("presentation-player video");
    const frames = () =>
      presented.evaluate((video: HTMLVideoElement) => video.getVideoPlaybackQuality().totalVideoFrames);
    await expect.poll(frames).toBeGreaterThan(0);
  }
  await expect(hanna.locator("presentation-player audio")).toHaveCount(0); // she hears it from its source
  await expect(hanna.getByText("Everyone sees your screen here"), "the page doesn't stand in itself").toBeVisible();
  await expect(hanna.getByText("Everybody sees your whole screen")).toBeVisible();
  await hanna.locator("title-slot").getByRole("button", { name: "Stop sharing" }).click();
  await expect(bo.locator("presentation-player")).toHaveCount(0);
});
