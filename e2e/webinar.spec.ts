import { control, seesAndHears } from "./meeting.ts";
import { expect, test } from "./people.ts";

test.slow(); // three browsers

test("a host makes a webinar in four steps and goes live before guests who need no device check", async ({
  person,
  visitor,
}) => {
  const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
  await hanna.getByRole("button", { name: "Create event" }).click();
  await hanna.getByRole("button", { name: /^Webinar/ }).click();
  const form = hanna.getByRole("dialog", { name: "Schedule a webinar" });
  const next = () => form.getByRole("button", { name: "Continue" }).click();
  await form.getByLabel("Webinar Name").fill("Design systems that last");
  await expect(form.getByLabel("Event ID", { exact: true })).toHaveValue(/^\d+$/);
  await next();
  await form.getByLabel("Description").fill("How forty teams share one button.");
  await next();
  await form.getByLabel("Add presenters").fill("elena@example.com");
  await form.getByLabel("File with participants").setInputFiles({
    name: "guests.csv",
    mimeType: "text/csv",
    buffer: Buffer.from("Email\nann@example.com\nnobody\nbob@example.com\n"),
  });
  await expect(form.getByRole("region", { name: "Participants" })).toContainText("2/100");
  await expect(form.getByRole("alert")).toHaveText(/No email address: nobody/);
  await next();
  await expect(form).toContainText("How forty teams share one button.");
  const link = await form.getByLabel("Webinar Link").inputValue();
  await form.getByRole("button", { name: "Create Webinar" }).click();
  await expect(form).toBeHidden();

  await hanna
    .getByRole("button", { name: /^start/i })
    .first()
    .click();
  await control(hanna, "Microphone").click();
  await control(hanna, "Camera").click();
  for (const [guest, name] of [
    [ana, "Ana"],
    [bo, "Bo"],
  ] as const) {
    await guest.goto(link);
    await guest.getByLabel("Full Name").fill(name);
    await guest.getByRole("button", { name: "Join Event", exact: true }).click();
    await seesAndHears(guest, "Hanna");
  }
  await expect(control(ana, "Microphone")).toHaveCount(0);
  await expect(ana.locator("app-peer")).toHaveCount(1); // Bo watches too, and nobody tells

  await control(hanna, /^Attendees/).click();
  await expect(hanna.getByText("Ana", { exact: true })).toBeVisible();
  await control(hanna, "End Meeting").click();
  await hanna.getByRole("menuitem", { name: "Leave Meeting" }).click();
  await hanna.getByRole("button", { name: "Yes" }).click();
  await expect(ana.getByText("The webinar has been ended by host.")).toBeVisible();
});
