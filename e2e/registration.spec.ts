/*
 * Three browser tests take a registration page from both sides: visitors register, pay and enter,
 * and a host builds a page and carries it into another webinar. Each person has a page of their
 * own, so one person's step can be checked in another's: unpaid seats end the sale for a third
 * visitor, and a laptop takes the place of a phone. The first test also puts markup into the page
 * that tries to get out of its block.
 */
import type { Page } from "@playwright/test";
import { setClock } from "../tools/clock.ts";
import { ask, control, longName, type Meeting } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";
import { block, intruder, publishWebinar } from "./registration-page.ts";

/**
 * The failing picture would change the outer title, the script would leave a variable in the outer
 * window, and the fixed layer would cover the page. For the PDF frame at the end, the page is
 * expected to offer a link named after the frame's title.
 */
const markup = `<h2>Agenda</h2><img src="/nowhere" onerror="parent.document.title='taken over'"><script>parent.ran = 1</script>
  <div style="position:fixed;inset:0;background:red">Cover</div><div style="position:relative;min-height:100vh">${intruder.markup}</div>
  <iframe src="https://elsewhere.example/speakers.pdf" title="the speakers"></iframe>`;

async function register(visitor: Page, { eventNumber }: Meeting, name: string) {
  await visitor.goto(`/join-paid-event/${eventNumber}`);
  await visitor.getByLabel("Full Name").fill(name);
  await visitor.getByLabel("Email Address").fill(`${name.toLowerCase()}@example.com`);
  await visitor.getByRole("button", { name: "Save my seat" }).click();
}

test("a guest registers on a phone, and the code opens the webinar", async ({ person, visitor }) => {
  const maya = await person("Maya Lindqvist");
  // By its given size the form ends at 40 + 200 = 240, just above terms at 250. As it needs more
  // height, terms has to move down.
  const { meeting } = await publishWebinar(maya, {}, [
    block("agenda", "html", { html: markup }, 40, 300, 580, 200),
    block("terms", "text", { content: "Seats go in the order of registration." }, 660, 250, 400, 200),
  ]);
  await maya.goto(`/join-paid-event/${meeting.eventNumber}`); // who has an account needn't type
  await expect(maya.getByLabel("Full Name")).toHaveValue("Maya Lindqvist");
  await expect(maya.getByLabel("Email Address")).toHaveValue(emailOf("Maya Lindqvist"));
  const tomas = await visitor(); // reads the page at his desk
  await tomas.goto(`/join-paid-event/${meeting.eventNumber}`);
  const nora = await visitor({ viewport: { width: 390, height: 844 } });
  await nora.addInitScript(() => Object.defineProperty(navigator, "clipboard", { value: undefined })); // as in some frames
  // This is 30 days in milliseconds, while registration closes one hour after publishing. That she
  // can register shows that the visitor's own clock doesn't decide.
  await nora.addInitScript(setClock, 30 * 24 * 3_600_000); // by her phone the webinar is long over
  await intruder.arrive(nora);
  await register(nora, meeting, "Nora");
  const ticket = nora.getByRole("dialog");
  await expect(ticket).toContainText("You are registered for Design systems that last");
  const link = await ticket.getByLabel("Join Link").inputValue();
  await ticket.getByRole("button", { name: "Copy code" }).click();
  await expect(nora.getByText("Code copied!")).toBeVisible();
  // The phone's page has no clipboard object left, so the host's page reads what was copied.
  expect(await maya.evaluate(() => navigator.clipboard.readText())).toBe(
    await ticket.getByLabel("Access Code").inputValue(),
  );
  await nora.keyboard.press("Escape"); // which browsers let no page refuse twice
  await nora.getByRole("button", { name: "Your ticket" }).click();
  await expect(ticket.getByLabel("Join Link")).toHaveValue(link);
  await ticket.getByRole("button", { name: "Close" }).click();

  // What the host pasted is shown in its place, and nothing of it ran.
  await expect(nora.frameLocator("host-frame iframe").getByText("Agenda")).toBeVisible();
  await expect(nora.frameLocator("host-frame iframe").getByRole("link", { name: "Open the speakers" })).toBeVisible();
  await expect(nora).toHaveTitle("Design systems that last");
  expect(await nora.evaluate(() => "ran" in window)).toBe(false);
  // The answers stand in the order of their places, not of their arrival: camera, screen, then
  // leading the whole tab elsewhere.
  const refused = "NotAllowedError NotAllowedError SecurityError ";
  await expect(await intruder.tries(nora, "Film", "Watch", "Replace")).toHaveText(refused);
  expect(nora.url()).toContain("/join-paid-event/");

  // sessionStorage belongs to the tab and the site, so the value is set while a page of the site
  // is open, and it is still there after the move to the room.
  await maya.evaluate((id) => sessionStorage.setItem("lseid", id), meeting.eventNumber);
  await maya.goto(meeting.link.replace("/home/", "/room/"));
  await control(maya, "Microphone").click();
  await nora.goto(link);
  await expect(nora.getByText("Design systems that last")).toBeVisible();
  await expect(nora.getByLabel("Full Name")).toHaveValue("Nora");
  await nora.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(nora.getByRole("group", { name: /Maya/ }).first()).toBeVisible();

  const laptop = await visitor(); // her code lets in one page: the one that she opens last
  await laptop.goto(link);
  await laptop.getByRole("button", { name: "Join Event", exact: true }).click();
  const back = { name: "Join here instead" };
  // That this button appears on the phone shows that the laptop has taken its place. Pressing it
  // turns the two round again.
  await nora.getByRole("button", back).click();
  await expect(laptop.getByRole("button", back)).toBeVisible();
});

test("tickets are paid for, cancelled and bought again, and the last one goes to one person", async ({
  person,
  visitor,
}) => {
  const maya = await person("Maya Lindqvist");
  // The default of 2 tickets matters here: the first two visitors take both.
  const { meeting, eventid } = await publishWebinar(maya, {}, [
    block("agenda", "html", { html: "<p>One more hour</p>".repeat(20) }, 40, 200, 580, 100),
    block("place", "text", { content: "All of it is in Lisbon" }, 40, 320, 580, 40),
  ]);
  await maya.goto(`/paid-webinar/manage/${String(eventid)}`);
  await maya.getByRole("link", { name: "payment settings" }).click();
  await maya.getByLabel("Secret key").fill("sk_test_51HxSecret4242");
  await maya.getByRole("button", { name: "Authorize" }).click();
  await maya.getByRole("button", { name: "Back to your webinar" }).click();
  // The price is seen in three forms: typed as 25.5, shown on the button as $25.50, and stored
  // with the attendee as the number 25.5.
  await maya.getByLabel("Ticket price").fill("25.5");
  await maya.getByRole("button", { name: "Update" }).click();
  await maya.getByRole("dialog", { name: "Update Complete" }).getByRole("button", { name: "Done" }).click();
  const [nora, tomas, sam] = [await visitor(), await visitor(), await visitor()];

  await nora.goto(`/join-paid-event/${meeting.eventNumber}`);
  const topOf = async (id: string) => (await nora.locator(`#block-${id}`).boundingBox())?.y ?? 0;
  // By their given positions the blocks are 320 - 200 = 120 apart. Twenty paragraphs need far more
  // than the 100 given to agenda, so place has to be pushed down instead of being covered.
  await expect.poll(async () => (await topOf("place")) - (await topOf("agenda"))).toBeGreaterThan(600); // not 120
  await register(nora, meeting, "Nora");
  await expect(nora.getByText("Test payment: no money moves")).toBeVisible();
  await register(tomas, meeting, "Tomas");
  await expect(tomas.getByRole("button", { name: "Pay $25.50" })).toBeVisible();
  // Nobody has paid yet, but both seats are held, so 2 - 2 = 0 are left for the third visitor.
  await sam.goto(`/join-paid-event/${meeting.eventNumber}`);
  await expect(sam.getByText("all tickets have been sold")).toBeVisible();
  await tomas.getByRole("button", { name: "Cancel" }).click();
  await expect(tomas.getByText("Payment Cancelled")).toBeVisible();

  await tomas.getByRole("button", { name: "Try Again" }).click();
  // Cancelling must have given the seat back, or he would now be told that all are sold.
  await tomas.getByRole("button", { name: "Save my seat" }).click(); // what he typed is still there
  await expect(tomas.getByRole("button", { name: "Pay $25.50" })).toBeVisible();
  // The seat that he doesn't get is his own.
  await tomas.goto(`/join-paid-event/${meeting.eventNumber}`);
  // On this fresh visit his own unpaid seat counts as taken. His address leads him back to it,
  // without a new registration.
  await tomas.getByLabel("Access code or email address").fill("tomas@example.com");
  await tomas.getByRole("button", { name: "Continue" }).click();
  await tomas.getByRole("button", { name: /^Pay/ }).click();
  await expect(tomas.getByText("Confirmed!")).toBeVisible();
  await expect(tomas.getByLabel("Access Code")).toHaveValue(/^[A-Z0-9]{12}$/);
  const { attendees } = (await ask(maya, "/webinar/getAttendees", { eventid })) as unknown as { attendees: object[] };
  // The arrays must match in length too, so neither the cancelled attempt nor the return to the
  // payment may leave a third entry.
  expect(attendees).toMatchObject([{ status: "pending" }, { status: "paid", price: 25.5 }]);
});

test("a host builds a page, takes it into another webinar, and visitors see it", async ({ person, visitor }) => {
  const maya = await person("Maya Lindqvist");
  const open = async (name: string) => {
    await maya.goto("/paid-webinar-create");
    await maya.getByRole("textbox", { name: "Webinar name" }).fill(name);
    await maya.getByRole("button", { name: "Registration Page" }).click();
  };
  const canvasText = maya.locator(".canvas-container").getByText("Bring a question");

  await open("Design systems that last");
  await maya.getByRole("button", { name: "Text", exact: true }).click();
  await maya.getByLabel("Text Content").fill("Bring a question");
  await maya.getByRole("button", { name: /^Undo/ }).click();
  await expect(canvasText).toBeHidden();
  await maya.getByRole("button", { name: /^Redo/ }).click();
  await expect(canvasText).toBeVisible();
  // What is typed belongs to the selected text, and an empty picture asks for a file.
  const onCanvas = (text: string) => maya.locator(".canvas-element").filter({ hasText: text });
  await onCanvas("Bring a question").click();
  // No text field is clicked: the keys go to whatever the click on the block left active, and they
  // must add to the text rather than replace it.
  await maya.keyboard.type(", or two");
  await expect(onCanvas("Bring a question, or two")).toBeVisible();
  await maya.getByRole("radio", { name: "Design" }).click();
  await maya.getByRole("button", { name: "Image", exact: true }).click();
  const buffer = await maya.screenshot({ clip: { x: 0, y: 0, width: 200, height: 100 } });
  const [chooser] = await Promise.all([maya.waitForEvent("filechooser"), onCanvas("Add Image").click()]);
  await chooser.setFiles({ name: "map.png", mimeType: "image/png", buffer });
  await expect(onCanvas("Add Image")).toBeHidden();
  // A block that is held at the edge goes on while the pointer rests.
  const area = maya.locator(".preview-area");
  const bounds = await area.boundingBox();
  await area.evaluate((element) => element.scrollTo(0, 0));
  await onCanvas("Bring a question").hover();
  const scrolled = () => area.evaluate((element) => element.scrollTop);
  // Hovering may itself scroll the block into view, so the starting point is read after it.
  const before = await scrolled();
  await maya.mouse.down();
  // The pointer stops 20 pixels above the lower edge and doesn't move again. The scrolling that
  // follows therefore comes from the page itself, and more than 200 pixels of it are awaited.
  await maya.mouse.move(400, (bounds?.y ?? 0) + (bounds?.height ?? 0) - 20, { steps: 5 });
  await expect.poll(scrolled).toBeGreaterThan(before + 200);
  await maya.mouse.up();
  await maya.getByRole("button", { name: /^Undo/ }).click();
  const [template] = await Promise.all([
    maya.waitForEvent("download"),
    maya.getByRole("button", { name: /^Export/ }).click(),
  ]);
  expect(template.suggestedFilename()).toBe("design-systems-that-last-registration-template.zip");

  await open(longName);
  await maya.locator("input[accept*=zip]").setInputFiles(await template.path());
  await expect(canvasText).toBeVisible();
  // The block was made with the first webinar's name as its text, or so the export could have kept
  // it; here it must show the name of the webinar that took the template in.
  await expect(maya.locator(".canvas-container").getByText(longName)).toBeVisible();
  await maya.getByRole("button", { name: "Close" }).click();
  await maya.getByRole("alertdialog").getByRole("button", { name: "Keep editing" }).click();
  // The save finds a button that leads nowhere.
  await maya.getByRole("button", { name: "Button", exact: true }).click();
  // The save is pressed from another tab. Its complaint must bring back the button's settings, as
  // the next fill finds their field without a click.
  await maya.getByRole("button", { name: "Details", exact: true }).click();
  await maya.getByRole("button", { name: "Create", exact: true }).click();
  await expect(maya.getByText("has no link. Add one, or delete the button")).toBeVisible();
  await maya.getByLabel("Destination URL").fill("www.acme.example/agenda.pdf");
  await maya.getByRole("button", { name: "Create", exact: true }).click();
  const link = await maya.getByRole("dialog").getByLabel("Event Link").inputValue();

  const nora = await visitor();
  await nora.goto(link);
  await expect(nora.getByText("Bring a question")).toBeVisible();
  await expect(nora.getByText(longName, { exact: true })).toBeVisible();
  const button = nora.getByRole("link", { name: "Learn More" });
  await expect(button).toHaveAttribute("href", "https://www.acme.example/agenda.pdf");
});
