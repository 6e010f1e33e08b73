/*
 * Plays two meetings in which a host lets guests in from a locked lobby, with several browser
 * pages acting at once. In the first, one person acts and the effect is mostly checked on somebody
 * else's page, so it also waits for the news to travel. Its steps form a chain: the mute needs
 * admitted guests, the permission to unmute needs the mute, and the last count needs the removal.
 * The second replaces the host page's means of making itself heard and reads what they recorded.
 */
import type { Page } from "@playwright/test";
import { Extra } from "./crowd.ts";
import { control, createMeeting, join, seesAndHears, smallWindow, start, withCamera } from "./meeting.ts";
import { expect, test } from "./people.ts";

const grandName = "Maximiliane von Hohenstein-Weizsäcker";

/**
 * Returns a locator and not an answer, so the same call serves to wait for the notice to appear
 * and, later, to go away.
 */
const waits = (page: Page) => page.getByText("Please wait, the host will admit you soon.");

async function openAttendees(page: Page) {
  await page.getByRole("button", { name: /^Attendees/ }).click();
  await expect(page.getByRole("heading", { name: /^Attendees/ })).toBeVisible();
}

/**
 * Needs the attendee list to be open. The menu item is sought on the whole page, not inside the
 * list as the button is.
 */
async function actOn(page: Page, name: string, action: string) {
  await page
    .locator("attendee-list")
    .getByRole("button", { name: `Actions for ${name}` })
    .click();
  await page.getByRole("menuitem", { name: action }).click();
}

test("a host and a co-host keep order: a locked lobby, silence, a raised hand, a removal", async ({
  backend,
  person,
  visitor,
}) => {
  const [maya, omar, grace] = [await person("Maya Lindqvist"), await visitor(smallWindow), await visitor()];
  const meeting = await createMeeting(maya);
  await start(maya, meeting, withCamera);
  await maya.getByRole("button", { name: "Lobby and groups" }).click();
  await maya.getByRole("radio", { name: "Lock", exact: true }).click();
  // The lock must have taken hold before anyone joins, or the guests could walk in without
  // waiting.
  await expect(maya.getByRole("radio", { name: "Lock", exact: true })).toBeChecked();
  await maya.keyboard.press("Escape");

  await join(omar, meeting, "Omar Said");
  await join(grace, meeting, grandName);
  const ines = await Extra.join(backend.url, meeting, 0); // her page sends what she likes
  await expect(waits(omar)).toBeVisible();
  // Comes after the waiting notice is visible, as a count of 0 would also hold on a page that has
  // not drawn anything yet.
  await expect(omar.getByRole("button", { name: /record|transcript|share/i })).toHaveCount(0);
  await maya.getByRole("button", { name: "Admit Omar Said" }).click();
  await expect(waits(omar)).toBeHidden();
  // The second press of a double click meets the next person's button.
  await maya.mouse.down({ clickCount: 2 });
  // The pointer still rests where Omar's button was, so this press hits whatever has moved there.
  // Grace's notice, checked after the change of roles, must still stand: the press admitted
  // nobody.
  await maya.mouse.up({ clickCount: 2 });
  await seesAndHears(omar, "Maya");

  await openAttendees(maya);
  await actOn(maya, "Omar Said", "Make Host");
  await expect(waits(grace)).toBeVisible();
  await control(omar, /^Lobby/).click();
  await omar.getByRole("button", { name: "Admit All" }).click();
  await expect(waits(grace)).toBeHidden();
  // One of the three entries is `Extra 0`, whose removal at the end brings the count to 2.
  await expect(maya.locator("attendee-list li")).toHaveCount(3);

  await maya.getByRole("button", { name: "Sound and video" }).click();
  await maya.getByRole("radiogroup", { name: "Mute All" }).getByRole("radio", { name: "Yes" }).click();
  await maya.keyboard.press("Escape");
  await expect(control(grace, "Microphone")).toHaveAttribute("aria-pressed", "false");
  // A host's mute spares Omar, who was given the role above. Asked only once Grace's microphone is
  // off, as before that it would hold without any mute having happened.
  await expect(control(omar, "Microphone")).toHaveAttribute("aria-pressed", "true");

  await control(grace, "Reactions").click();
  await grace.getByRole("button", { name: "Raise hand" }).click();
  // Click and check are repeated together, as a single click may come too early. The short timeout
  // leaves room for another try.
  await expect(async () => {
    await grace.mouse.click(10, 10); // a click elsewhere closes the menu
    await expect(grace.getByRole("dialog")).toBeHidden({ timeout: 1000 });
  }).toPass();
  await maya.getByRole("button", { name: "Raised hands: 1" }).click();
  await expect(maya.getByRole("dialog")).toContainText(grandName);
  await maya.keyboard.press("Escape");
  await actOn(maya, grandName, "Allow to Unmute");
  await expect(grace.getByText("You can unmute yourself now.")).toBeVisible();
  // The second `m` without a release between arrives as a repeat of a held key. If repeats toggled
  // too, the microphone would go on and off again, and the checks below would fail.
  for (const key of ["Alt", "m", "m"]) await grace.keyboard.down(key); // held
  for (const key of ["m", "Alt"]) await grace.keyboard.up(key);
  await expect(grace.locator(".cdk-live-announcer-element")).toHaveText("Microphone on");
  await expect(control(grace, "Microphone")).toHaveAttribute("aria-pressed", "true");
  await maya.getByRole("button", { name: "Raised hands: 1" }).click();
  await maya.getByRole("dialog").getByRole("button", { name: "Clear all" }).click();
  await maya.getByRole("button", { name: "Yes, Clear It" }).click();
  await expect(grace.getByRole("img", { name: "Raised hands: 1" })).toBeHidden();
  await expect(grace.getByRole("img", { name: "Hand raised" })).toHaveCount(0);

  // Functions, not promises, so that each request goes out only in its turn and its refusal is
  // caught at once. They bypass the buttons, so the refusal has to come from the back end.
  for (const demand of [
    () => ines.ask("allowToUnmuteAll"),
    () => ines.ask("makeCoHost", { peerId: ines.id }),
    () => ines.ask("updateLockLobbyStatus", false),
    () => ines.ask("getAttendeeList"),
  ])
    await expect(demand()).rejects.toThrow("You are not allowed to do this.");

  await openAttendees(omar);
  await actOn(omar, "Extra 0", "Kick out");
  await omar.getByRole("button", { name: "Yes, Kickout" }).click();
  await expect(maya.locator("attendee-list li")).toHaveCount(2);
  // Listens before the click, as the download could otherwise start unheard. It is awaited only
  // afterwards, since nothing comes before the click.
  const file = maya.waitForEvent("download");
  await maya.getByRole("button", { name: "Download list" }).click();
  expect((await file).suggestedFilename()).toMatch(/^Planning .+ attendees .+\.xlsx$/);
});

test("a host who looks elsewhere hears once that guests knock", async ({ person, visitor }) => {
  const [maya, omar, grace] = [await person("Maya Lindqvist"), await visitor(), await visitor()];
  const meeting = await createMeeting(maya, { lockLobby: 1 });
  await start(maya, meeting);
  // The handle points to the array inside the page, which goes on filling; its content is copied
  // only by `jsonValue` below. All this must be in place before the first guest knocks.
  const told = await maya.evaluateHandle(() => {
    const heard: string[] = [];
    document.hasFocus = () => false;
    window.Notification = class extends Notification {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        heard.push(options?.body ?? "");
      }
    };
    HTMLAudioElement.prototype.play = function () {
      heard.push(new URL(this.src).pathname);
      return Promise.resolve();
    };
    return heard;
  });
  await join(omar, meeting, "Omar Said");
  await expect(waits(omar)).toBeVisible();
  await join(grace, meeting, "Grace Mbeki");
  // Waits until the second knock has arrived too. Read earlier, the list would be short whether or
  // not Grace caused another notice.
  await expect(maya.getByRole("button", { name: "Admit Grace Mbeki" })).toBeVisible();
  // Sorted, as sound and notification may come in either order. Two knocks leave two entries: one
  // sound, and one text that names Omar alone.
  const heard = (await told.jsonValue()).toSorted();
  expect(heard).toEqual(["/assets/sounds/notification.mp3", "Omar Said is waiting in the lobby"]);
});
