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
  await page.getByLabel("Email").fill("Maya@example.com");
  await page.getByLabel("Password").fill("a wrong password");
  await page.getByRole("button", { name: "Sign in" }).click();
  await expect(page.getByRole("alert")).toContainText("Wrong email address or password");

  await page.getByLabel("Password").fill("a good password");
  await page.getByRole("button", { name: "Sign in" }).click();
  await expect(page.getByText("Maya Lindqvist")).toBeVisible();
});
