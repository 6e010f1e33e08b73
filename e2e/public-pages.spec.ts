/*
 * Three browser tests cover what people meet outside an event: the public pages, a command copied
 * over plain http, and the help on the dashboard. The first needs nothing but a visitor's page,
 * while the other two also steer the back end. One lets it answer for an invented host name, and
 * the other restarts it with a support address, kills it and starts it again. That third test
 * depends on its order, as the question must fail once before it arrives.
 */
import { expect, test } from "./people.ts";

test("a visitor reads answers and the privacy policy, and finds the way into an event", async ({ visitor }) => {
  const page = await visitor();
  await page.goto("/downloadMobileApp"); // for phones, where there is such an app
  await expect(page).toHaveURL("/login");
  await page.getByRole("link", { name: "Privacy policy" }).click();
  await expect(page.getByRole("heading", { name: "Vimo Privacy Policy" })).toBeVisible();
  await page.goBack();
  await page.getByRole("link", { name: "Questions and answers" }).click();
  await expect(page).toHaveTitle("Questions and answers · Vimo");
  await expect(page.getByRole("heading", { name: "How do I schedule an event?" })).toBeVisible();

  // The size changes without a reload, so the open page itself must move its buttons behind the
  // menu at 390 pixels and bring the bar back at 1440.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.getByRole("button", { name: "Menu" }).click();
  await page.getByRole("button", { name: "Join Event" }).click();
  await expect(page.getByRole("heading", { name: "Join Event Now" })).toBeVisible();

  await page.setViewportSize({ width: 1440, height: 900 });
  const bar = page.getByRole("navigation");
  await expect(bar.getByRole("button", { name: "Join Event" })).toBeHidden();
  await bar.getByRole("button", { name: "Sign up" }).click();
  await expect(page.getByLabel("Full name")).toBeVisible();
});

test("over plain http a visitor copies what leads to the meeting", async ({ backend, visitor }) => {
  const address = "http://meet.example.org";
  const page = await visitor();
  // Browsers count localhost as secure even over http, so a plain host name is needed to lose
  // that. The page believes it is at this address while the back end answers each request.
  await page.route(`${address}/**`, async (route) => {
    const response = await route.fetch({ url: route.request().url().replace(address, backend.url), headers: {} });
    await route.fulfill({ response });
  });
  await page.goto(address);
  // If the page had a clipboard interface here, the copying below would prove nothing about pages
  // that lack one.
  expect(await page.evaluate(() => isSecureContext || "clipboard" in navigator)).toBe(false);
  await page.getByRole("button", { name: "Copy command" }).click();
  await expect(page.getByText("Command copied")).toBeVisible();
  // Reading the clipboard needs a secure page again, which the tests' own base address gives. The
  // copied text outlasts the change of page.
  await page.goto("/");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(`VIMO_BACKEND=${address} npm start`);
});

test("help from the dashboard: a guide to read, a question that arrives", async ({ backend, person }) => {
  await backend.restart({ VIMO_SUPPORT: "help.desk@example.com" });
  const ana = await person("Ana Lopez");
  const openMenu = () => ana.getByRole("button", { name: "Account of Ana Lopez" }).click();
  await openMenu();
  await ana.getByRole("menuitem", { name: "FAQs" }).click();
  await expect(ana.getByText("1) How do I schedule an event?")).toBeVisible();
  await ana.getByRole("button", { name: "Back to my events" }).click();

  await ana.getByRole("button", { name: "Tutorial" }).click();
  await ana.getByRole("button", { name: "Vimo Tutorial" }).click();
  const film = ana.locator("video");
  // A time above zero shows that the film really plays, not just that its element is there.
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0);
  await ana.getByRole("button", { name: "Close" }).click();

  await openMenu();
  await ana.getByRole("menuitem", { name: "Help & Support" }).click();
  const send = ana.getByRole("button", { name: "Submit Query" });
  const question = ana.getByRole("textbox", { name: "Your question" });
  await question.fill("Can I bring my cat?\nAna");
  // With the back end gone the first click has to fail. The text must then still stand in the box,
  // so that the second click can send it unchanged.
  await backend.kill();
  await send.click();
  await expect(ana.getByRole("dialog").getByRole("alert")).toBeVisible();
  await backend.start();
  await expect(question).toHaveValue("Can I bring my cat?\nAna");
  await send.click();
  await expect(ana.getByRole("heading", { name: "Thank you" })).toBeVisible();

  const support = await person("Help Desk");
  await support.goto("/outbox");
  await expect(support.getByText("Can I bring my cat?")).toBeVisible();
});
