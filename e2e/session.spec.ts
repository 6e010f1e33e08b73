/*
 * Follows sessions through their end and back: a token withdrawn on the back end, a platform that
 * can't be reached, and a log-out that spreads over tabs. The tests work on two sides, driving
 * pages in the browser while calling the back end directly with the `jwt` that the page keeps in
 * `localStorage`. So the two sides can disagree on purpose, and the page has to notice, say so and
 * lead back to where it was. Names that hold markup have to show as plain text on the way.
 */
import type { Page } from "@playwright/test";
import { emailOf, expect, password, test } from "./people.ts";
import { publishWebinar } from "./registration-page.ts";
import { signUp } from "./visitors.ts";

/**
 * Parsed as HTML, the image would fail to load and set the title to "run", which is why the tests
 * that use this also check the title.
 */
const markup = "<img src=x onerror=document.title='run'>";

test("an invitation arrives as mail, and a session that ended leads back to it", async ({ backend, person }) => {
  const ana = await person("Ana Lopez");
  const startTime = Date.now() + 60 * 60 * 1000;
  const create = async (host: Page, event: object) => {
    const created = await fetch(`${backend.url}/event/createEvent`, {
      method: "POST",
      headers: { authorization: (await host.evaluate(() => localStorage.getItem("jwt"))) ?? "" },
      body: JSON.stringify({ event: { ...event, startTime, endTime: startTime } }),
    });
    expect(created.status).toBe(200);
  };
  await create(ana, { eventName: `Tea ${markup}`, eventNumber: "Tea1", toInviteEmaillist: emailOf("Bo Chen") });

  const bo = await person("Bo Chen");
  await bo.getByRole("button", { name: /^Account of/ }).click();
  await bo.getByRole("menuitem", { name: "Emails" }).click();
  await expect(bo.locator(".mail")).toContainText(`Ana Lopez invites you to Tea ${markup}`);
  await expect(bo).toHaveTitle("Emails · Vimo");

  // Logs out from outside the browser, so the page still holds its token and learns of the end
  // only from a later request.
  const endSession = async (page: Page) => {
    const token = await page.evaluate(() => localStorage.getItem("jwt") ?? "");
    await fetch(`${backend.url}/user/logout`, { method: "POST", headers: { authorization: token }, body: "{}" });
  };
  const signIn = async (page: Page, name: string) => {
    await page.getByLabel("Email").fill(emailOf(name));
    await page.getByLabel("Password").fill(password);
    await page.getByRole("button", { name: "Sign in" }).click();
  };
  await endSession(bo);
  await bo.getByRole("button", { name: "Refresh" }).click();
  await expect(bo.getByText("You were signed out")).toBeVisible();
  await signIn(bo, "Bo Chen");
  // Signing in leads back to the page where the session ended, not to the dashboard.
  await expect(bo).toHaveURL("/outbox");
  await bo.getByRole("link", { name: "Join the event" }).click();
  await expect(bo).toHaveURL("/home/Tea1");

  await create(bo, { eventName: "Choir", eventNumber: "Choir" });
  await endSession(bo);
  await bo.goto("/home/Choir");
  await expect(bo.getByText("You were signed out. Sign in first if this is your event.")).toBeVisible();
  // Without a session the host gets the guests' form. Trying to join with it must not clear the
  // notice, as the host could otherwise end up a guest at their own event.
  await bo.getByLabel("Full Name").fill("Bo");
  await bo.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(bo.getByText("You were signed out. Sign in first if this is your event.")).toBeVisible();
  await bo.getByRole("button", { name: "Sign in" }).click();
  await signIn(bo, "Bo Chen");
  // Only signing in turns the same address back into the host's view.
  await expect(bo.getByRole("button", { name: "Start event" })).toBeVisible();
  await expect(bo.getByText("You were signed out")).toBeHidden();
});

test("an unreachable platform costs nobody their session", async ({ person }) => {
  const ana = await person("Ana Lopez");
  // An aborted request has no status at all, unlike a 401, so the page can't conclude that the
  // session is over.
  await ana.route("**/user/getUserDetails", (route) => route.abort());
  await ana.reload();
  await expect(ana.getByText("Vimo can't be reached")).toBeVisible();
  await ana.unroute("**/user/getUserDetails");
  await ana.getByRole("button", { name: "Try again" }).click();
  // The name is back without a password, so the token was kept.
  await expect(ana.getByText("Ana Lopez")).toBeVisible();
  await ana.goto("/no/such/page");
  await ana.getByRole("link", { name: "Go to my events" }).click();
  await expect(ana).toHaveURL("/dashboard");
});

test("logging out holds in all tabs of the account, even if the platform hears of it later", async ({
  backend,
  visitor,
}) => {
  const guest = await visitor();
  await guest.goto("/joinevent");
  await guest.getByLabel("Full Name").fill("Grace");
  // Pages of one context share `localStorage`. The guest's tab was there before the account, the
  // form's tab is filled in under it.
  const [ana, form] = [await guest.context().newPage(), await guest.context().newPage()];
  await signUp(ana, backend, "Ana Lopez");
  const { meeting } = await publishWebinar(ana);
  await form.goto(`/join-paid-event/${meeting.eventNumber}`);
  await form.getByLabel("Full Name").fill("Ana's secret name");

  // Read before logging out, as the test needs the old token to ask the back end about it
  // afterwards.
  const authorization = await ana.evaluate(() => localStorage.getItem("jwt") ?? "");
  await ana.route("**/user/logout", (route) => route.abort());
  await ana.getByRole("button", { name: /^Account of/ }).click();
  await ana.getByRole("menuitem", { name: "Log Out" }).click();
  for (const page of [ana, form]) await expect(page).toHaveURL("/login");
  const ask = async () => (await fetch(`${backend.url}/user/getUserDetails`, { headers: { authorization } })).status;
  // Both tabs have left already while the token still works, since the request to end it was
  // aborted.
  expect(await ask()).toBe(200);
  await ana.unroute("**/user/logout");
  // Nothing is clicked here: once the route is free, the page itself has to send the log-out
  // again.
  await expect.poll(ask).toBe(401);

  await form.goto(`/join-paid-event/${meeting.eventNumber}`);
  // What was typed under the account is gone, while the tab on the public page keeps both its
  // address and its text.
  await expect(form.getByLabel("Full Name")).toHaveValue("");
  await expect(guest).toHaveURL("/joinevent");
  await expect(guest.getByLabel("Full Name")).toHaveValue("Grace");
});

test("a name that is markup shows as it was typed", async ({ visitor }) => {
  const page = await visitor();
  await page.goto("/signup");
  await page.getByLabel("Full name").fill(markup);
  await page.getByLabel("Email").fill("markup@example.com");
  await page.getByLabel("Password").fill(password);
  await page.getByRole("button", { name: "Create account" }).click();
  await expect(page.getByRole("button", { name: `Account of ${markup}` })).toBeVisible();
  await expect(page).toHaveTitle("Events · Vimo");
});
