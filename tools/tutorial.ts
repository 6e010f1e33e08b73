// Makes the two films of the tutorial from the product as it is: one from a computer, one from a phone.
import { mkdirSync, readFileSync } from "node:fs";
import { type BrowserContextOptions, devices, type Page } from "@playwright/test";
import { addDays } from "date-fns";
import { Backend } from "../e2e/backend.ts";
import { control, createMeeting, enterDeviceCheck } from "../e2e/meeting.ts";
import { newVisitor, openBrowser, signUp } from "../e2e/visitors.ts";
import { buildPage } from "./build.ts";
import { Film } from "./film.ts";

/**
 * Drives real browsers against a backend started for the run, and films two pages: Maya's on a
 * computer, Mei's on a phone. The top-level code builds the page, starts backend and browser,
 * shoots both films and only then saves them. The scenes form one continuous meeting: each leaves
 * Maya's page in the state that the next one needs, and the phone film joins the meeting which the
 * computer film left running. `browser` and `backend` are shared by all visitors, whom `someone`
 * creates.
 */
const folder = "assets/downloads/video";
/**
 * 1280×720 at a factor of 1.5 makes 1920×1080 real pixels. `Film` gets the same factor.
 */
const computer = { viewport: { width: 1280, height: 720 }, deviceScaleFactor: 1.5 };
/**
 * The spread comes first, so that this viewport and scale win over those of the device, while its
 * other traits stay. The picture has 780×1688 real pixels.
 */
const phone = { ...devices["Pixel 7"], viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 };

await buildPage();
mkdirSync(folder, { recursive: true });
const backend = new Backend();
await backend.start();
const browser = await openBrowser();
try {
  const maya = await someone("maya", computer);
  // The elements are awaited from left to right, so the phone film starts when the computer film
  // is done. It needs Maya still in her room, both for the link and to be let in.
  const films = [await filmComputer(maya), await filmPhone(maya)] as const;
  for (const context of browser.contexts()) await context.close(); // cameras cost more than anything else here
  // The filmed pages are gone by now, so saving has to do with the browser and what each film
  // holds.
  await films[0].save(browser, `${folder}/tutorial.mp4`);
  await films[1].save(browser, `${folder}/mobile-tutorial.mp4`);
} finally {
  await browser.close();
  await backend.remove();
}
// Reached only if nothing threw, since an error leaves through `finally`. It ends the process even
// if something still keeps it alive.
process.exit(0);

/** Someone whose camera shows a face. */
async function someone(face: string, options: BrowserContextOptions = {}) {
  const page = await newVisitor(browser, backend, options);
  page.setDefaultTimeout(90_000); // a busy machine is no fault
  // Runs in each document before the page's own scripts, so they find the replaced camera from the
  // start. Playwright sends the function as text: it can use nothing of this module, and the
  // drawing has to come as its argument.
  await page.addInitScript(showFace, readFileSync(`tools/faces/${face}.svg`, "utf8"));
  // The real answer is fetched and passed on with a single field replaced, so all other settings
  // remain those of the backend.
  await page.route("**/user/pageSettings", async (route) => {
    const answer = await route.fetch();
    const settings = (await answer.json()) as object;
    await route.fulfill({ response: answer, json: { ...settings, publicUrl: "https://vimo.example.org" } }); // as on a server
  });
  return page;
}

/**
 * Runs inside the browser and replaces two methods of `navigator.mediaDevices`, so that the page
 * sees neatly named devices and gets the drawing as its camera picture.
 */
function showFace(drawing: string) {
  const media = navigator.mediaDevices;
  // The originals are kept before they are overwritten, or the replacements would call themselves.
  // They are bound because they need their `MediaDevices` as `this`.
  const [open, list] = [media.getUserMedia.bind(media), media.enumerateDevices.bind(media)];
  const names = { audioinput: "Microphone", audiooutput: "Speakers", videoinput: "Camera" };
  media.enumerateDevices = async () => {
    // One device for each kind: a later one replaces an earlier one of the same kind, so three
    // microphones become one entry.
    const found = new Map((await list()).map((device) => [device.kind, device]));
    return [...found.values()].map(
      ({ kind, deviceId, groupId }) => ({ kind, deviceId, groupId, label: names[kind] }) as MediaDeviceInfo,
    );
  };
  media.getUserMedia = async (wanted) => {
    // A request for sound alone goes to the browser unchanged.
    if (!wanted?.video) return open(wanted);
    const picture = new Image();
    picture.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`;
    // An image that hasn't loaded yet would draw nothing.
    await picture.decode();
    const canvas = Object.assign(document.createElement("canvas"), { width: 640, height: 360 });
    // A canvas stream gets a new frame only when something is drawn. Drawing the same picture
    // every 500 ms keeps up with the two frames a second asked for below.
    setInterval(() => canvas.getContext("2d")?.drawImage(picture, 0, 0, 640, 360), 500);
    const stream = canvas.captureStream(2);
    // Sound still comes from the browser's own device. Its tracks join the picture, so the caller
    // gets one stream with both.
    if (wanted.audio) for (const track of (await open({ audio: wanted.audio })).getTracks()) stream.addTrack(track);
    return stream;
  };
}

/**
 * Turns a room's address into the one for guests: `…/room/abc` becomes `…/home/abc`. The page must
 * already be in the room, or the address comes back as it is.
 */
function linkOf(room: Page) {
  return room.url().replace("/room/", "/home/");
}

/**
 * Waits for the page to confirm the camera, so that nobody goes on to join before it runs.
 */
async function turnCameraOn(page: Page) {
  await page.getByRole("button", { name: "Turn camera on" }).click();
  await page.getByText("Camera is on").waitFor();
}

/**
 * Signing up and the sample meetings come before the `Film` is made and so stay out of it. The
 * last press leaves the "More" menu open, which `filmPhone` closes later.
 */
async function filmComputer(maya: Page) {
  await fillDashboard(maya);
  const film = new Film(maya, computer.deviceScaleFactor);
  await planEvent(film, maya);
  const guests = await bringGuests(maya);
  await meet(film, maya, guests);
  await think(film, maya, guests);
  await askTheRoom(film, maya, guests);
  await film.press(control(maya, "More"));
  await film.show("Help & FAQs has the rest. Enjoy your event!", 3);
  return film;
}

async function fillDashboard(maya: Page) {
  await signUp(maya, backend, "Maya Lindqvist");
  for (const [day, eventName] of ["Design review", "Thursday pub trivia", "Welcome, new colleagues"].entries()) {
    // `setHours` returns milliseconds. The first meeting is tomorrow at 10:00, the third in three
    // days at 12:00, all in local time and one hour long.
    const startTime = addDays(Date.now(), day + 1).setHours(10 + day, 0, 0, 0);
    await createMeeting(maya, { eventName, startTime, endTime: startTime + 3_600_000 });
  }
  // The dashboard loads anew, and the wait makes sure that the list is there before filming
  // starts.
  await maya.reload();
  await maya.getByText("Design review").first().waitFor();
}

async function planEvent(film: Film, maya: Page) {
  await film.show("Vimo in one minute", 2);
  await film.press(maya.getByRole("button", { name: "Create event" }));
  await film.show("Plan a meeting, a webinar or a night of trivia");
  await film.press(maya.getByRole("button", { name: /^Schedule/ }));
  const form = maya.getByRole("dialog", { name: "Schedule a meeting" });
  await form.getByLabel("Event name").fill("Spring launch planning");
  await form.getByRole("textbox", { name: "To", exact: true }).fill("daniel@example.com");
  await maya.keyboard.press("Enter");
  await film.show("Name it, pick a time and invite people", 2.5);
  await film.press(form.getByRole("button", { name: "Create Event" }));
  // The dashboard already lists three other meetings, so the card is picked by its name before
  // "Start" is looked for inside it.
  const card = maya.getByRole("tabpanel").getByRole("listitem").filter({ hasText: "Spring launch" });
  await card.waitFor();
  await film.show("It stands on your dashboard, with a link for everybody else", 2.5);
  await film.press(card.getByRole("button", { name: "Start" }));
  await turnCameraOn(maya);
  await film.show("Check camera and microphone before anyone sees you");
  await film.press(maya.getByRole("button", { name: "Start event" }));
  // Maya is in the room once this control shows. `linkOf` depends on that, as it reads her
  // address.
  await control(maya, "Camera").waitFor();
}

/**
 * The guests through whose pages later scenes act. Daniel joins too, but nobody needs his page
 * again.
 */
interface Guests {
  grace: Page;
  priya: Page;
}

/**
 * Guests come one after another, each in a context of their own. None waits to be admitted here:
 * they stay in the lobby until `meet` lets them in.
 */
async function bringGuests(maya: Page): Promise<Guests> {
  const bring = async (face: string, name: string) => {
    const guest = await someone(face);
    await enterDeviceCheck(guest, { link: linkOf(maya) }, name);
    await turnCameraOn(guest);
    await guest.getByRole("button", { name: "Join event", exact: true }).click();
    return guest;
  };
  await bring("daniel", "Daniel Okafor");
  return { grace: await bring("grace", "Grace Mbeki"), priya: await bring("priya", "Priya Raman") };
}

/**
 * Admits the guests, splits them into groups and moves Maya to Grace. Only Maya's page is filmed,
 * so the guests use plain clicks where she uses `film.press`.
 */
async function meet(film: Film, maya: Page, { grace, priya }: Guests) {
  const admit = maya.getByRole("button", { name: "Admit All" });
  await admit.waitFor();
  await film.show("Who knocks waits in the lobby until you let them in");
  await film.press(admit);
  await control(priya, "Camera").waitFor();
  await film.press(maya.getByRole("button", { name: "Lobby and groups" }));
  await film.show("Enable groups, and people can part", 1.5);
  const groups = maya.getByRole("radiogroup", { name: "Groups", exact: true });
  await film.press(groups.getByRole("radio", { name: "Enable" }));
  await maya.keyboard.press("Escape");
  // Grace opens a group, and Priya joins it through the panel on Grace's cell, which gives Maya a
  // group to walk over to.
  await control(grace, "New group").click();
  const group = priya.locator(".cell").filter({ hasText: "Grace" }).locator("group-name-panel");
  await group.getByRole("button", { name: /^Actions/ }).click();
  await priya.getByRole("menuitem", { name: "Join Group" }).click();
  // `nth` counts from zero, so this waits for a third video.
  await maya.locator("app-peer video").nth(2).waitFor();
  await maya.waitForTimeout(3000); // cameras reach their full size
  await film.show("Everyone sees all groups and hears their own", 2.5);
  // With the scale "css" the still has 1280×720 pixels, without the factor of 1.5.
  await maya.screenshot({ path: `${folder}/tutorial.jpg`, quality: 80, scale: "css" });
  const tile = (name: string) => maya.locator("person-tile").filter({ hasText: name });
  await film.drag(tile("Maya"), tile("Grace"));
  await film.show("Drag your own tile to walk over to another group", 2.5);
  await maya.locator(".toast").getByRole("button", { name: "Close" }).click(); // it says whom one hears there
}

async function think(film: Film, maya: Page, { grace }: Guests) {
  await film.press(control(maya, /^Messages/));
  await maya.getByRole("menuitem", { name: "Public Chat" }).click();
  await grace.getByRole("button", { name: /^Messages/ }).click();
  await grace.getByRole("menuitem", { name: "Public Chat" }).click();
  await grace.getByRole("textbox", { name: /^Message/ }).fill("Can we talk about the launch date first?");
  await grace.keyboard.press("Enter");
  // Maya answers only when Grace's question has arrived, so the two messages appear in the right
  // order.
  await maya.getByText("Can we talk about").first().waitFor();
  await maya.getByRole("textbox", { name: /^Message/ }).fill("Yes. I have put it on the board.");
  await maya.keyboard.press("Enter");
  await film.show("Write to everyone, to your group or to one person", 2.5);

  await film.press(control(maya, "WhiteBoard"));
  await maya.getByRole("button", { name: "Start", exact: true }).click();
  await draw(maya);
  await film.show("Think together on one whiteboard", 2.5);
  // Ending the board takes two clicks, as the first opens a dialog with a button of the same name.
  // The second is therefore looked for inside that dialog.
  await maya.getByRole("button", { name: "End board" }).click();
  await maya.getByRole("alertdialog").getByRole("button", { name: "End board" }).click();
}

async function askTheRoom(film: Film, maya: Page, { grace, priya }: Guests) {
  await film.show("Ask the room…", 1);
  await film.press(control(maya, "Create Poll"));
  const poll = maya.getByRole("dialog", { name: "Create Poll" });
  await poll.getByLabel("Question").fill("When do we launch?");
  await poll.getByLabel("Option A", { exact: true }).fill("Week 12");
  await poll.getByLabel("Option B", { exact: true }).fill("Week 14");
  await poll.getByRole("button", { name: "Create Poll" }).click();
  const board = maya.getByRole("region", { name: "Polls" });
  await board.getByRole("button", { name: "Start" }).click();
  // Everyone votes on their own page: two for A, one for B, so "Week 12" wins. The space in the
  // pattern keeps other names that merely begin with the letter from matching.
  for (const [guest, letter] of [
    [grace, "A"],
    [priya, "B"],
    [maya, "A"],
  ] as const)
    await guest
      .getByRole("region", { name: "Polls" })
      .getByRole("button", { name: new RegExp(`^${letter} `) })
      .click();
  await film.show("…and see the answer grow", 2.5);
}

/** Draws sticky notes, and a line below them. */
async function draw(page: Page) {
  const tools = page.getByRole("toolbar", { name: "Board tools" });
  const box = await page.locator("#canSvg").boundingBox();
  if (!box) throw new Error("There is no board");
  // Turns fractions of the board into points of the page. On a board that starts at x = 100 and is
  // 800 wide, 0.22 becomes 276.
  const at = (x: number, y: number) => [box.x + x * box.width, box.y + y * box.height] as const;
  // The notes stand at 0.22, 0.47 and 0.72 of the width. The text goes to whatever has the focus,
  // so each click must come before its typing.
  for (const [index, text] of ["Launch in week 12", "Invite the press", "Party!"].entries()) {
    await tools.getByRole("button", { name: "Sticky note", exact: true }).click();
    await page.mouse.click(...at(0.22 + index * 0.25, 0.3));
    await page.keyboard.type(text);
  }
  await tools.getByRole("button", { name: "Draw", exact: true }).click();
  await page.mouse.move(...at(0.2, 0.5));
  await page.mouse.down();
  // About 25 small moves with the button held draw nearly two waves, from 0.2 to 0.7 of the width.
  // A single move would give a straight line.
  for (let part = 0; part <= 1; part += 0.04)
    await page.mouse.move(...at(0.2 + part * 0.5, 0.5 + Math.sin(part * 12) * 0.04));
  await page.mouse.up();
}

/**
 * Mei joins Maya's running meeting, so Maya must still be in her room. Maya's own clicks here
 * happen off camera.
 */
async function filmPhone(maya: Page) {
  const mei = await someone("mei", phone);
  await mei.goto(linkOf(maya));
  const film = new Film(mei, phone.deviceScaleFactor);
  await film.show("Open the link that your host sent you");
  await mei.getByLabel("Full Name").fill("Mei Tanaka");
  await film.show("Enter your name. You need no account", 1.5);
  await film.press(mei.getByRole("button", { name: "Join Event", exact: true }));
  // Closes the menu that the computer film left open, which could cover the button for admitting.
  await maya.keyboard.press("Escape");
  await maya
    .getByRole("button", { name: /^Admit/ })
    .first()
    .click();
  // Mei came without a camera picture and turns it on here. The click waits until she has been
  // admitted and the control exists.
  await control(mei, "Camera").click();
  await mei.waitForTimeout(3000);
  await film.show("You see everybody, and hear your group", 2.5);
  await film.press(control(mei, "Reactions"));
  await film.show("Raise your hand when you want to speak", 2);
  await film.press(mei.getByRole("button", { name: "Raise hand" }));
  await film.show("Enjoy your event!", 2);
  return film;
}
