/*
 * Takes visitors through signing up, logging out and signing in, entirely by way of the pages.
 * Beyond the plain round trip, the tests check what has to survive it, such as the address of an
 * event, and what must not, such as the last account's data in the same tab. The last test takes
 * browser storage away altogether and expects an account to work all the same.
 */
import { expect, test } from "./people.ts";

test("signing up, out and in again", async ({ visitor }) => {
  const page = await visitor();
  await page.goto("/signup");
  await page.getByLabel("Full name").fill("Maya Lindqvist");
  await page.getByLabel("Email").fill("maya@example.com");
  await page.getByLabel("Password").fill("a good password");
  await page.getByRole("button", { name: "Create account" }).click();
  await expect(page).toHaveURL("/dashboard");
  await expect(page.getByText("Maya Lindqvist")).toBeVisible();

  await page.reload();
  await expect(page.getByText("Maya Lindqvist")).toBeVisible();

  await page.getByRole("button", { name: "Account of Maya Lindqvist" }).click();
  await page.getByRole("menuitem", { name: "Log Out" }).click();
  await expect(page).toHaveURL("/login");
  // The account was made with a small "m", so the later success also shows that case doesn't
  // matter in an address. The field keeps this text after the wrong password, and only the
  // password is typed again.
  await page.getByLabel("Email").fill("Maya@example.com");
  await page.getByLabel("Password").fill("a wrong password");
  await page.getByRole("button", { name: "Sign in" }).click();
  await expect(page.getByRole("alert")).toContainText("Wrong email address or password");

  await page.getByLabel("Password").fill("a good password");
  await page.getByRole("button", { name: "Sign in" }).click();
  await expect(page.getByText("Maya Lindqvist")).toBeVisible();
  // Someone with a session is sent on from the sign-in page.
  await page.goto("/login");
  await expect(page).toHaveURL("/dashboard");
});

test("signing up on the way to an event leads back to it", async ({ visitor }) => {
  const page = await visitor();
  await page.goto("/home/Tea1?pwd=milk");
  await page.getByRole("button", { name: "Sign up" }).click();
  await page.waitForURL("/signup");
  // The way back to the event has to outlive a reload, so it can't be held in the page's memory
  // alone.
  await page.reload();
  await expect(page.getByLabel("Full name")).toBeFocused();
  // The keys go to whatever has the focus, so this works only because the name field takes it by
  // itself.
  await page.keyboard.type("Bo Chen");
  await page.keyboard.press("Enter");
  await expect(page.getByText("Enter a full email address")).toBeVisible();
  await expect(page.getByText("Use at least 8 characters")).toBeVisible();
  // After a failed attempt the focus moves to the first field at fault, here the empty email, and
  // typing goes on there.
  await expect(page.getByLabel("Email")).toBeFocused();
  await page.keyboard.type("bo@example.com");
  await page.getByLabel("Password").fill("a good password");
  await page.keyboard.press("Enter");
  await expect(page).toHaveURL("/home/Tea1?pwd=milk");
  // The event's form gets the first name only: "Bo Chen" becomes "Bo".
  await expect(page.getByLabel("Full Name")).toHaveValue("Bo");
});

test("the next account in a tab finds nothing of the last one", async ({ visitor }) => {
  const page = await visitor();
  // Begins at the sign-in page, where the link is; logging out leads there, so a second call can
  // follow directly.
  const signUp = async (fullName: string) => {
    await page.getByRole("link", { name: "Create an account" }).click();
    await page.getByLabel("Full name").fill(fullName);
    await page.getByLabel("Email").fill(`${fullName}@example.com`);
    await page.getByLabel("Password").fill("a good password");
    await page.getByRole("button", { name: "Create account" }).click();
    await expect(page.getByRole("button", { name: `Account of ${fullName}` })).toBeVisible();
  };
  await page.goto("/login");
  await signUp("Maya");
  await page.evaluate(() => {
    // A global lives as long as the document and goes only when the page is loaded anew.
    // `sessionStorage` outlives such a load, so its entry has to be removed on purpose; the two
    // marks check both.
    Object.assign(globalThis, { heldByServices: true });
    sessionStorage.setItem("feedback 7", "{}");
  });
  await page.getByRole("button", { name: "Account of Maya" }).click();
  await page.getByRole("menuitem", { name: "Log Out" }).click();
  await signUp("Bo");
  const left = await page.evaluate(() => ["heldByServices" in globalThis, sessionStorage.getItem("feedback 7")]);
  expect(left).toEqual([false, null]);
});

test("a browser that may keep nothing opens the page all the same", async ({ visitor }) => {
  const page = await visitor();
  // Runs before the page's own scripts on each load, so even their first look at storage throws.
  await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException("Access is denied for this document", "SecurityError");
    };
    // The getter throws on mere access to the name, before any method such as `getItem` is
    // reached.
    for (const name of ["localStorage", "sessionStorage"])
      Object.defineProperty(globalThis, name, { get: refuse, configurable: true });
  });
  await page.goto("/signup");
  await page.getByLabel("Full name").fill("Maya");
  await page.getByLabel("Email").fill("maya@example.com");
  await page.getByLabel("Password").fill("a good password");
  await page.getByRole("button", { name: "Create account" }).click();
  await expect(page.getByRole("button", { name: "Account of Maya" })).toBeVisible();
});
